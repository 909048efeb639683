import { type Carried, receive, type Send } from '#bridge';
import type { Remover } from '#common';
import type { ShellWindow } from '#platform/shell';

/** Listens to messages of a window's own page. Other pages use the same channels. */
export function receiveFromPage<Name extends Send>(
  window: ShellWindow,
  channel: Name,
  listener: (...args: Carried<Name>) => void,
): Remover {
  return receive(channel, (sender, ...args) => {
    if (sender.view === window.page) listener(...args);
  });
}
