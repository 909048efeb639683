import { getCurrentApp, requiresAuth } from '../apps/portal-apps.ts';
import { getConfigValue, getLoginUrl, isPrivatePage, isPublicPage } from '../page/addresses.ts';
import { getXsrfToken } from '../page/cookies.ts';
import { redirectRouteStore } from '../page/kept-flags.ts';
import type { GlobalActions } from '../session/portal-actions.ts';
import { handleApiError, outcomeOf } from './api-error.ts';
import { getDeviceId } from './device-id.ts';
import { RequestFailure } from './request-failure.ts';

export interface PortalRequestDescription {
  url: string;
  method?: string;
  /** Sent as JSON. */
  data?: unknown;
  params?: Readonly<Record<string, string>>;
  /** Take the place of the usual ones. */
  headers?: Readonly<Record<string, string>>;
}

/** Milliseconds after which a service that says nothing counts as one that can't be reached. */
const TIMEOUT = 10_000;

type Expiry = Pick<GlobalActions, 'triggerTokenExpiredError'>;
let expiry: Expiry | undefined;

/** Whichever request notices that the session has ended, the page hears of it here. */
export function reportExpiredSessionTo(actions: Expiry | undefined): void {
  expiry = actions;
}

/**
 * Asks the maker's services. An ended session, maintenance and a lost network are settled here, and the caller gets
 * nothing; any other failure is its own.
 */
export async function portalRequest(description: PortalRequestDescription): Promise<unknown> {
  try {
    return await askPortal(description);
  } catch (error) {
    if (!(error instanceof RequestFailure) || outcomeOf(error) === 'other') throw error;
    return undefined;
  }
}

/** The same, with every failure thrown. An ended session has been reported by then. */
export async function askPortal({
  url,
  method = 'get',
  data,
  params,
  headers,
}: PortalRequestDescription): Promise<unknown> {
  const token = sessionToken();
  const address = new URL(url);
  for (const [name, value] of Object.entries(params ?? {})) address.searchParams.set(name, value);
  const signal = AbortSignal.timeout(TIMEOUT);
  const response = await fetch(address, {
    method: method.toUpperCase(),
    credentials: 'include',
    headers: headers ?? usualHeaders(token, data !== undefined),
    body: data === undefined ? undefined : JSON.stringify(data),
    signal,
  }).catch(() => {
    throw new RequestFailure();
  });
  const body = await response.json().catch(() => {
    if (signal.aborted) throw new RequestFailure();
  });
  if (response.ok) return body;
  const failure = new RequestFailure(response.status, body ?? {});
  // A visitor who never signed in has no session that could end.
  if (token && outcomeOf(failure) === 'expired-session') handleApiError({ error: failure }, reporting(expiry));
  throw failure;
}

function usualHeaders(token: string, hasBody: boolean): Record<string, string> {
  return {
    ...(hasBody && { 'Content-Type': 'application/json; charset=UTF-8' }),
    authorization: token,
    'x-api-key': globalThis.CONFIG?.API_KEYS?.PORTAL || getConfigValue('QUILVANE_API_KEY') || '',
    'x-device-id': getDeviceId(),
  };
}

function reporting(actions: Expiry | undefined) {
  return actions && { toggleErrorPage: () => {}, triggerTokenExpiredError: actions.triggerTokenExpiredError };
}

/** An empty text without a session, for the request goes out all the same. */
function sessionToken(): string {
  try {
    return getXsrfToken(leaveWithoutSession);
  } catch {
    return '';
  }
}

/** Pages that need a teacher lead to the sign-in. */
function leaveWithoutSession(): void {
  if (isPrivatePage()) location.assign('/');
  else if (!isPublicPage() && requiresAuth(getCurrentApp())) {
    redirectRouteStore.save();
    location.assign(getLoginUrl());
  }
}
