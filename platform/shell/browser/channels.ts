import type { Remover } from '#common';
import type { Channels, Sender } from '#platform/shell';
import type { PageConnection, PageMessage, VirtualView } from './desktop/view.ts';
import type { Log } from './log.ts';

type Listener = (sender: Sender, ...args: unknown[]) => void;
type Answerer = (sender: Sender, ...args: unknown[]) => unknown;

/** Hands the messages of pages to the main process, each page's in the order in which they came. */
export class PageChannels implements Channels {
  readonly #log: Log;
  readonly #listeners = new Map<string, readonly Listener[]>();
  readonly #answerers = new Map<string, Answerer>();

  constructor(log: Log) {
    this.#log = log;
  }

  listen(channel: string, listener: Listener): Remover {
    // Its own function, so that a listener given twice is two listeners.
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

  /** A page that was given no rights has no channels. */
  receive(view: VirtualView, message: PageMessage, document: PageConnection): void {
    if (!view.options.rights) {
      if (message.type === 'call') document.send({ type: 'refusal', call: message.call, ...noChannels });
      return;
    }
    const sender = { id: view.id, view, kind: view.kind, url: view.url() };
    if (message.type === 'call') this.#answerCall(sender, document, message);
    else this.#tellListeners(sender, message.channel, message.args);
  }

  #tellListeners(sender: Sender, channel: string, args: readonly unknown[]): void {
    for (const listener of this.#listeners.get(channel) ?? []) {
      try {
        listener(sender, ...args);
      } catch (error) {
        this.#log.error(`A listener of "${channel}" failed:`, error);
      }
    }
  }

  #answerCall(
    sender: Sender,
    document: PageConnection,
    { call, channel, args }: Extract<PageMessage, { type: 'call' }>,
  ): void {
    const answerer = this.#answerers.get(channel);
    const refuse = (error: unknown) => document.send({ type: 'refusal', call, ...describeError(error) });
    const tell = (value: unknown) => document.send({ type: 'answer', call, value });
    try {
      if (!answerer) throw new Error(`Nobody answers "${channel}"`);
      const value = answerer(sender, ...args);
      // What is known already goes out at once, without a turn of promises.
      if (isThenable(value)) value.then(tell).then(undefined, refuse);
      else tell(value);
    } catch (error) {
      refuse(error);
    }
  }
}

const noChannels = { name: 'Error', message: 'This page has no channels' };

function isThenable(value: unknown): value is PromiseLike<unknown> {
  return typeof (value as PromiseLike<unknown> | undefined)?.then === 'function';
}

function describeError(error: unknown): { name: string; message: string } {
  return error instanceof Error ? { name: error.name, message: error.message } : { name: 'Error', message: `${error}` };
}
