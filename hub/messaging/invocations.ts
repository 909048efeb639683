/*
 * Keeps the bookkeeping for calls in both directions. An outgoing call is stored under its id by
 * `expect` and leaves the map through whichever comes first: a response in `settle`, a failed send
 * in `withdraw`, the timeout or `destroy`. An incoming call goes through `run`, which looks up the
 * handler by type and turns its outcome into an answer that can be sent back.
 */
import type { Remover } from '#common';
import { InvokeError, InvokeErrorCode, type InvokeHandler, type InvokeMeta } from '../protocol/index.ts';
import { Pending } from './pending.ts';

export interface InvokeAnswer {
  result?: unknown;
  error?: { message: string; code?: string; stack?: string };
}

/** The calls whose results this side is waiting for, and the operations that it offers. */
export class Invocations {
  readonly #calls = new Map<string, { type: string; pending: Pending<unknown> }>();
  readonly #handlers = new Map<string, { handler: InvokeHandler }>();

  handle(type: string, handler: InvokeHandler): Remover {
    if (this.#handlers.has(type)) {
      console.warn(`Handler for type "${type}" already registered. Replacing with new handler.`);
    }
    // A new object for each registration gives it an identity of its own. If the same function is
    // registered twice, the first remover finds a different object and leaves the second
    // registration alone.
    const registration = { handler };
    this.#handlers.set(type, registration);
    return () => {
      if (this.#handlers.get(type) === registration) this.#handlers.delete(type);
    };
  }

  removeHandler(type: string): void {
    this.#handlers.delete(type);
  }

  /** Runs an operation. Never rejects: a failure is returned as a response too. */
  async run(type: string, args: unknown, meta: InvokeMeta, withStack: boolean): Promise<InvokeAnswer> {
    const registration = this.#handlers.get(type);
    if (!registration) {
      return { error: { message: `No handler registered for type: ${type}`, code: InvokeErrorCode.NO_HANDLER } };
    }
    try {
      return { result: await registration.handler(args, meta) };
    } catch (failure) {
      // A handler may throw anything. `null` or `undefined` would break the destructuring, and a
      // thrown string has no `message`, so all of these end as "Handler error".
      const { message, stack } = (failure ?? {}) as Partial<Error>;
      const error = { message: message || 'Handler error', code: InvokeErrorCode.HANDLER_ERROR };
      return { error: withStack && stack ? { ...error, stack } : error };
    }
  }

  expect(callId: string, type: string, timeoutMs: number): Promise<unknown> {
    const pending = new Pending<unknown>(timeoutMs, () => {
      // Once the entry is gone, a response that arrives after the timeout makes `settle` return
      // false.
      this.#calls.delete(callId);
      return new InvokeError(`Invoke timeout after ${timeoutMs}ms`, InvokeErrorCode.TIMEOUT, type);
    });
    this.#calls.set(callId, { type, pending });
    return pending.answer;
  }

  /** Drops a call whose request couldn't be sent. */
  withdraw(callId: string): void {
    const call = this.#take(callId);
    if (!call) return;
    const message = `Failed to send invoke request for "${call.type}": channel not ready or message rejected`;
    call.pending.fail(new InvokeError(message, InvokeErrorCode.CHANNEL_CLOSED, call.type));
  }

  /** Completes a call with its response. Returns false if there is no such call, or not any more. */
  settle(callId: string, { result, error }: InvokeAnswer): boolean {
    const call = this.#take(callId);
    if (!call) return false;
    if (error) {
      call.pending.fail(new InvokeError(error.message, error.code || InvokeErrorCode.HANDLER_ERROR, call.type, error));
    } else {
      call.pending.succeed(result);
    }
    return true;
  }

  destroy(): void {
    for (const { type, pending } of this.#calls.values()) {
      pending.fail(new InvokeError('Service destroyed', InvokeErrorCode.SERVICE_DESTROYED, type));
    }
    this.#calls.clear();
    this.#handlers.clear();
  }

  /**
   * Looks up and removes in one step, so that a second response with the same id finds nothing.
   */
  #take(callId: string) {
    const call = this.#calls.get(callId);
    this.#calls.delete(callId);
    return call;
  }
}
