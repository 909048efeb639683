import type { Remover } from '#common';
import { type Sender, shell } from '#platform/shell';
import type { PageKind } from './page-kinds.ts';
import { type Answer, type Call, type Carried, calls, type Send, sends } from './table.ts';

/** Listens to a page's one-way messages. What comes from a page that may not send it is logged and dropped. */
export function receive<Name extends Send>(
  channel: Name,
  listener: (sender: Sender, ...args: Carried<Name>) => void,
): Remover {
  return shell().channels.listen(channel, (sender, ...args) => {
    if (isAllowed(sends[channel].kinds, sender)) listener(sender, ...(args as unknown as Carried<Name>));
    else console.warn(refusal(channel, sender));
  });
}

/** Answers a page's calls. The call of a page that may not make it fails. */
export function answer<Name extends Call>(
  channel: Name,
  answerer: (sender: Sender, ...args: Carried<Name>) => Answer<Name> | Promise<Answer<Name>>,
): Remover {
  return shell().channels.answer(channel, (sender, ...args) => {
    if (!isAllowed(calls[channel].kinds, sender)) {
      console.warn(refusal(channel, sender));
      throw new Error(`This page may not call "${channel}"`);
    }
    return answerer(sender, ...(args as unknown as Carried<Name>));
  });
}

function isAllowed(kinds: readonly PageKind[], sender: Sender): boolean {
  return kinds.includes(sender.kind as PageKind);
}

function refusal(channel: string, sender: Sender): string {
  return `Refused "${channel}" from page ${sender.id} of the kind ${sender.kind ?? 'none'}`;
}
