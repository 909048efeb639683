/*
 * Pairs each error with a machine-readable reason: the caller throws the returned error, while
 * `reason` stays behind for whoever reports the status. The specific methods all go through
 * `because`, so the two can't get out of step. A reason remains until the next failure or an
 * assignment replaces it.
 */
import { reasonWithDetail, type StatusReason } from './session-status.ts';

/** The reason why the last operation on the session failed. Each method sets it, and returns the error to throw. */
export class SessionFailures {
  reason: StatusReason | undefined;

  because(reason: StatusReason, error: unknown): Error {
    this.reason = reason;
    // An existing Error is returned as it is and keeps its stack; a plain message, as from
    // `invalid`, is wrapped.
    return error instanceof Error ? error : new Error(String(error));
  }

  withDetail(kind: Parameters<typeof reasonWithDetail>[0], error: unknown): Error {
    return this.because(reasonWithDetail(kind, error), error);
  }

  invalid(message: string): Error {
    return this.because({ kind: 'invalid-request' }, message);
  }

  notComposed(message: string): Error {
    return this.because({ kind: 'not-composed' }, message);
  }

  alreadyConnected(): Error {
    return this.because({ kind: 'already-connected' }, 'widget-remote: already connected; call disconnect() first');
  }

  alreadyHosting(): Error {
    return this.because({ kind: 'already-hosting' }, 'widget-remote: already listening; call disconnect() first');
  }

  tornDown(): Error {
    return this.because(
      { kind: 'listen-failed', detail: 'torn down while establishing' },
      'widget-remote: hosting was torn down while it was being established',
    );
  }
}
