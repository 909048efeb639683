import { CookieName, deleteCookie } from '../page/cookies.ts';
import type { GlobalActions } from '../session/portal-actions.ts';

const MAINTENANCE = 'quilvane.maintenance';
const endedSession = ['unauthenticated', 'LOGIN_EXPIRED', 'Network error: unauthenticated'];

/** How the page should react to a failed request. */
export type ApiOutcome = 'maintenance' | 'expired-session' | 'network' | 'other';

interface Described {
  status?: number;
  errorCode?: string;
  errorMessage?: string;
  message?: string;
}

/** The error of a GraphQL client, the request helper or anything else. */
export interface ApiError extends Described {
  graphQLErrors?: readonly { statusCode?: number; message?: string; errorCode?: string }[];
  networkError?: { statusCode?: number; message?: string; result?: { errorCode?: string } };
}

export interface ApiErrorInput {
  error: ApiError;
  /** Whether to call `execEffect` for errors that aren't handled here. */
  extraEffect?: boolean;
  execEffect?: () => void;
  /** The request needs no session, so a refusal doesn't mean that the session has expired. */
  publicMethod?: boolean;
}

export interface ApiErrorResult {
  hasExtraErrors: boolean;
  errorStatus?: number;
  errorMessage?: string;
  errorCode?: string;
}

/** Shows the page for an error or ends an expired session. Leaves other errors to the caller. */
export function handleApiError(
  { error, extraEffect, execEffect, publicMethod }: ApiErrorInput,
  globalActions?: Pick<GlobalActions, 'toggleErrorPage' | 'triggerTokenExpiredError'>,
): ApiErrorResult {
  const described = describe(error);
  const outcome = outcomeOf(described, publicMethod);
  const result = {
    errorStatus: described.status,
    errorMessage: described.errorMessage || described.message,
    errorCode: described.errorCode,
  };
  if (outcome === 'maintenance') globalActions?.toggleErrorPage({ maintenancePage: true });
  if (outcome === 'network') globalActions?.toggleErrorPage({ networkError: true });
  if (outcome === 'expired-session') {
    deleteCookie(CookieName.SESSION);
    globalActions?.triggerTokenExpiredError(true);
  }
  if (outcome !== 'other' || !(extraEffect || execEffect)) return { hasExtraErrors: false, ...result };
  execEffect?.();
  return { hasExtraErrors: true, ...result };
}

export function outcomeOf(error: ApiError, publicMethod = false): ApiOutcome {
  const { status, errorCode, errorMessage, message } = describe(error);
  if (status === 503 || errorCode === MAINTENANCE || errorMessage === MAINTENANCE) return 'maintenance';
  const words = [errorCode, errorMessage, message];
  const isRefused =
    words.some((word) => word !== undefined && endedSession.includes(word)) ||
    status === 401 ||
    // A 403 with an error code means a missing permission instead.
    (status === 403 && !errorCode);
  if (isRefused && !publicMethod) return 'expired-session';
  if (message === 'Network request failed' || message === 'Network Error') return 'network';
  return 'other';
}

function describe(error: ApiError): Described {
  const [first] = error.graphQLErrors ?? [];
  if (first) return { status: first.statusCode, message: first.message, errorCode: first.errorCode };
  if (!error.networkError) return error;
  const { statusCode: status, message, result } = error.networkError;
  if (status !== undefined || message || result?.errorCode) return { status, message, errorCode: result?.errorCode };
  return error;
}
