import type { Remover } from '#common';
import { type Sender, shell, type View } from '#platform/shell';
import type { PageKind } from './page-kinds.ts';
import type { PageMessages } from './page-messages.ts';
import { type Answer, type Call, type Carried, rules, type Send } from './table.ts';

/** Listens to a page's one-way messages. Messages from a page that may not send them are logged and dropped. */
export function receive<Name extends Send>(
  channel: Name,
  listener: (sender: Sender, ...args: Carried<Name>) => void,
): Remover {
  return listen(channel, (sender, ...args) => listener(sender, ...(args as unknown as Carried<Name>)));
}

/** Handles a page's calls. The call is rejected if the page may not make it. */
export function answer<Name extends Call>(
  channel: Name,
  answerer: (sender: Sender, ...args: Carried<Name>) => Answer<Name> | Promise<Answer<Name>>,
): Remover {
  const kinds = kindsFor(channel);
  return shell().channels.answer(channel, (sender, ...args) => {
    if (!isAmong(kinds, sender)) {
      console.warn(refusal(channel, sender));
      throw new Error(`This page may not call "${channel}"`);
    }
    return answerer(sender, ...(args as unknown as Carried<Name>));
  });
}

/** Sends a message to one page. Does nothing if the page was closed. */
export function tell<Channel extends keyof PageMessages>(
  page: View,
  channel: Channel,
  payload: PageMessages[Channel],
): void {
  page.send(channel, payload);
}

/** The same checks for the widget hub, which creates its channel names at run time. */
export const gatedIpc = {
  listen,
  send: (page: View, channel: string, payload: unknown): void => page.send(channel, payload),
};

function listen(channel: string, listener: (sender: Sender, ...args: unknown[]) => void): Remover {
  const kinds = kindsFor(channel);
  return shell().channels.listen(channel, (sender, ...args) => {
    if (isAmong(kinds, sender)) listener(sender, ...args);
    else console.warn(refusal(channel, sender));
  });
}

function kindsFor(channel: string): readonly PageKind[] {
  const kinds = rules.get(channel);
  if (!kinds) throw new Error(`No table says who may use the channel "${channel}"`);
  return kinds;
}

function isAmong(kinds: readonly PageKind[], { kind }: Sender): boolean {
  return kinds.includes(kind as PageKind);
}

function refusal(channel: string, sender: Sender): string {
  return `Refused "${channel}" from page ${sender.id} of the kind ${sender.kind ?? 'none'}`;
}
