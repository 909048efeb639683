import type { Remover } from '#common';
import type { Channels, Sender } from './channels.ts';

type Listener = (sender: Sender, ...args: unknown[]) => void;
type Answerer = (sender: Sender, ...args: unknown[]) => unknown;

/** The listeners of each channel, and the function that replies to its calls. */
export class ChannelTable implements Channels {
  readonly #log: Pick<typeof console, 'error'>;
  readonly #listeners = new Map<string, readonly Listener[]>();
  readonly #answerers = new Map<string, Answerer>();

  constructor(log: Pick<typeof console, 'error'> = console) {
    this.#log = log;
  }

  listen(channel: string, listener: Listener): Remover {
    // Wrapped, so that a function that is added twice counts as two listeners.
    const own: Listener = (sender, ...args) => listener(sender, ...args);
    this.#listeners.set(channel, [...(this.#listeners.get(channel) ?? []), own]);
    return () => {
      const others = (this.#listeners.get(channel) ?? []).filter((other) => other !== own);
      this.#listeners.set(channel, others);
    };
  }

  answer(channel: string, answerer: Answerer): Remover {
    if (this.#answerers.has(channel)) throw new Error(`The channel "${channel}" is answered already`);
    this.#answerers.set(channel, answerer);
    return () => {
      if (this.#answerers.get(channel) === answerer) this.#answerers.delete(channel);
    };
  }

  /** Calls all listeners of a channel, even if one of them throws. */
  tell(sender: Sender, channel: string, args: readonly unknown[]): void {
    for (const listener of this.#listeners.get(channel) ?? []) {
      try {
        listener(sender, ...args);
      } catch (error) {
        this.#log.error(`A listener of "${channel}" failed:`, error);
      }
    }
  }

  /** Returns the reply to a call. Throws if no function is set for the channel. */
  ask(sender: Sender, channel: string, args: readonly unknown[]): unknown {
    const answerer = this.#answerers.get(channel);
    if (!answerer) throw new Error(`Nobody answers "${channel}"`);
    return answerer(sender, ...args);
  }
}
