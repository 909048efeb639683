import type { Remover } from '#common';
import { type Sender, shell, type View } from '#platform/shell';
import type { PageKind } from './page-kinds.ts';
import type { PageMessages } from './page-messages.ts';
import { type Answer, type Call, type Carried, rules, type Send } from './table.ts';

/** Listens to a page's one-way messages. What comes from a page that may not send it is logged and dropped. */
export function receive<Name extends Send>(
  channel: Name,
  listener: (sender: Sender, ...args: Carried<Name>) => void,
): Remover {
  return listen(channel, (sender, ...args) => listener(sender, ...(args as unknown as Carried<Name>)));
}

/** Answers a page's calls. The call of a page that may not make it fails. */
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

/** Sends to one page; dropped when the page is gone. */
export function tell<Channel extends keyof PageMessages>(
  page: View,
  channel: Channel,
  payload: PageMessages[Channel],
): void {
  page.send(channel, payload);
}

/** The same gate for the widget hub, which names its channels at run time. */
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
