import { ChannelTable, type Sender } from '#platform/shell';
import type { PageConnection, PageMessage, VirtualView } from './desktop/view.ts';

/** Passes the pages' messages to the main process, those of each page in the order in which they were sent. */
export class PageChannels extends ChannelTable {
  /** Handles a message of a page. Pages without rights may not use channels. */
  receive(view: VirtualView, message: PageMessage, document: PageConnection): void {
    if (!view.options.rights) {
      if (message.type === 'call') document.send({ type: 'refusal', call: message.call, ...noChannels });
      return;
    }
    const sender = { id: view.id, view, kind: view.kind, url: view.url() };
    if (message.type === 'call') this.#answerCall(sender, document, message);
    else this.tell(sender, message.channel, message.args);
  }

  #answerCall(
    sender: Sender,
    document: PageConnection,
    { call, channel, args }: Extract<PageMessage, { type: 'call' }>,
  ): void {
    const refuse = (error: unknown) => document.send({ type: 'refusal', call, ...describeError(error) });
    const tell = (value: unknown) => document.send({ type: 'answer', call, value });
    try {
      const value = this.ask(sender, channel, args);
      // A value that isn't a promise is sent at once, without waiting for a microtask.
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
