import type { CloudConfig } from '#common';
import { configStorage } from '../configuration/index.ts';

/** Before a sign-in no region is known, so no entry is active and the first one serves. */
export function configuredAddress(key: keyof CloudConfig): string {
  const address = configStorage.getActiveConfig()?.[key] ?? configStorage.getFirstConfig()?.[key];
  return typeof address === 'string' ? address : '';
}

export function originOf(address: string): string | undefined {
  return URL.canParse(address) ? new URL(address).origin : undefined;
}

/** What a web app loads, and whether the suite's web session must be in its cookies first. */
export interface WebAppLoadConfig {
  url: string;
  needsAuthCookies: boolean;
}

/** Changes what the sign-in passes on to the app; nothing when the address has no such state, or one that can't be read. */
export function withSignInState(address: string, fields: Readonly<Record<string, unknown>>): string | undefined {
  if (!URL.canParse(address)) return undefined;
  const url = new URL(address);
  const state = url.searchParams.get('state');
  if (state === null) return undefined;
  try {
    url.searchParams.set('state', JSON.stringify({ ...JSON.parse(decodeURIComponent(state)), ...fields }));
    return url.href;
  } catch {
    return undefined;
  }
}

/** The language of the first preferred one: "pt-BR" is "pt", but British English stays whole. */
export function getPrimaryLanguageCode(languages: string | undefined): string {
  const first = languages?.split(',')[0]?.trim() ?? '';
  return first.toLowerCase() === 'en-gb' ? first : first.split('-')[0]!;
}
