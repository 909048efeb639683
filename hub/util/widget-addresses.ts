import { isAbsoluteUrl, resolveWidgetEntry } from '#common';
import { joinPath } from './addresses.ts';
import { getUrlDomain, localDomain, pageLocation } from './origins.ts';

export { resolveWidgetEntry };

export interface WidgetLocation {
  /** The address of the server that has the widget. */
  host?: string;
  /** The widget's entry page, absolute or relative. */
  entry: string;
}

export function composeWidgetUrl({ host, entry }: WidgetLocation): string {
  if (host && isAbsoluteUrl(host)) return host;
  if (isAbsoluteUrl(entry)) return entry;
  return host ? joinPath(host, entry) : entry;
}

/** Returns the origin that a widget's page will have. */
export function deriveWidgetDomain({ host, entry }: WidgetLocation): string {
  if (host) return getUrlDomain(host);
  if (isAbsoluteUrl(entry)) return getUrlDomain(entry);
  return pageLocation() ? localDomain() : '*';
}
