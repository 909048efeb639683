import type { CloudConfig } from '#common';
import { configStorage } from '../configuration/index.ts';

/**
 * An address from the active region's configuration. Before a sign-in no region is active, so the first one is used.
 */
export function configuredAddress(key: keyof CloudConfig): string {
  const address = configStorage.getActiveConfig()?.[key] ?? configStorage.getFirstConfig()?.[key];
  return typeof address === 'string' ? address : '';
}

export function originOf(address: string): string | undefined {
  return URL.canParse(address) ? new URL(address).origin : undefined;
}

/** The origin of the page to which a sign-in returns. */
export function originAfterSignIn(address: string): string | undefined {
  return URL.canParse(address) ? originOf(new URL(address).searchParams.get('redirect_uri') ?? '') : undefined;
}

/** The address that a web app loads, and whether it needs the web session's cookies first. */
export interface WebAppLoadConfig {
  url: string;
  needsAuthCookies: boolean;
}

/**
 * Adds fields to the `state` that the sign-in passes on to the app. Returns undefined if the address has no valid
 * state.
 */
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

/** The language code of the first preferred language: "pt-BR" becomes "pt", but "en-GB" stays. */
export function getPrimaryLanguageCode(languages: string | undefined): string {
  const first = languages?.split(',')[0]?.trim() ?? '';
  return first.toLowerCase() === 'en-gb' ? first : first.split('-')[0]!;
}
