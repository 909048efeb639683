import { AppMessageType } from '#common';

/** Why the cloud gave no answer: its status, or one of the ways in which there was none. */
export type CloudProblem = number | 'offline' | 'timeout' | 'errors';

export class CloudFailure extends Error {
  override readonly name = 'CloudFailure';
  readonly problem: CloudProblem;
  /** Milliseconds for which the cloud asks to be left alone. */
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

/** The teacher has to sign in again. */
export function hasSessionEnded(error: unknown): boolean {
  return error instanceof CloudFailure && error.problem === 401;
}

/** Nobody waits longer than this before another try. */
const LONGEST_WAIT = 8000;

/** Whether another try may help. A server that fails is spared one, and an ended session stays ended. */
export function isWorthRetrying({ problem, retryAfter }: CloudFailure): boolean {
  if (typeof problem !== 'number') return problem === 'timeout';
  return problem < 500 && problem !== 401 && retryAfter <= LONGEST_WAIT;
}

/** What the host is told when an app can't start for an error: an ended session asks for a sign-in, all else for a retry. */
export function messageAbout(error: unknown): AppMessageType {
  return hasSessionEnded(error) ? AppMessageType.QTSAuthTimeout : AppMessageType.AuthError;
}
