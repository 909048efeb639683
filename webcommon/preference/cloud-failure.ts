import { AppMessageType } from '#common';

/** Why a request to the cloud failed: its HTTP status, or another reason. */
export type CloudProblem = number | 'offline' | 'timeout' | 'errors';

export class CloudFailure extends Error {
  override readonly name = 'CloudFailure';
  readonly problem: CloudProblem;
  /** How long the cloud wants no further requests. */
  readonly retryAfter: number;

  constructor(problem: CloudProblem, { retryAfter = 0, cause }: { retryAfter?: number; cause?: unknown } = {}) {
    super(`The cloud did not answer: ${typeof problem === 'number' ? `status ${problem}` : problem}`, { cause });
    this.problem = problem;
    this.retryAfter = retryAfter;
  }
}

export function isOffline(error: unknown): boolean {
  return error instanceof CloudFailure && error.problem === 'offline';
}

/** Whether the error means that the teacher has to sign in again. */
export function hasSessionEnded(error: unknown): boolean {
  return error instanceof CloudFailure && error.problem === 401;
}

/** Maximum delay before a retry. */
const MAX_WAIT = 8000;

/**
 * Whether to retry a request. A server error isn't retried, to spare the server, and an expired session doesn't come
 * back.
 */
export function isWorthRetrying({ problem, retryAfter }: CloudFailure): boolean {
  if (typeof problem !== 'number') return problem === 'timeout';
  return problem < 500 && problem !== 401 && retryAfter <= MAX_WAIT;
}

/**
 * The message to the host if an error prevents the app's start. The host offers a sign-in for an expired session, and a
 * retry for anything else.
 */
export function messageAbout(error: unknown): AppMessageType {
  return hasSessionEnded(error) ? AppMessageType.QTSAuthTimeout : AppMessageType.AuthError;
}
