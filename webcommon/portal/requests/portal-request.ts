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
  /** Replace the default headers. */
  headers?: Readonly<Record<string, string>>;
}

/** After this time without a response a service counts as unreachable. */
const TIMEOUT = 10_000;

type Expiry = Pick<GlobalActions, 'triggerTokenExpiredError'>;
let expiry: Expiry | undefined;

/** Sets whom any request informs when it finds that the session has expired. */
export function reportExpiredSessionTo(actions: Expiry | undefined): void {
  expiry = actions;
}

/**
 * Sends a request to the maker's services. Handles expired sessions, maintenance and lost connections, and then returns
 * undefined. Throws any other error.
 */
export async function portalRequest(description: PortalRequestDescription): Promise<unknown> {
  try {
    return await askPortal(description);
  } catch (error) {
    if (!(error instanceof RequestFailure) || outcomeOf(error) === 'other') throw error;
    return undefined;
  }
}

/** Like `portalRequest`, but throws every error. An expired session was already reported by then. */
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
    headers: headers ?? defaultHeaders(token, data !== undefined),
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
  // A visitor who hasn't signed in has no session that could expire.
  if (token && outcomeOf(failure) === 'expired-session') handleApiError({ error: failure }, reporting(expiry));
  throw failure;
}

function defaultHeaders(token: string, hasBody: boolean): Record<string, string> {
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

/** Returns an empty text without a session, because the request is sent anyway. */
function sessionToken(): string {
  try {
    return getXsrfToken(leaveWithoutSession);
  } catch {
    return '';
  }
}

/** Redirects pages that require a signed-in teacher. */
function leaveWithoutSession(): void {
  if (isPrivatePage()) location.assign('/');
  else if (!isPublicPage() && requiresAuth(getCurrentApp())) {
    redirectRouteStore.save();
    location.assign(getLoginUrl());
  }
}
