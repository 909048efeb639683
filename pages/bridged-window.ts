import type { BridgedWindow, Listens } from '#bridge';
import type { Remover } from '#common';

/** The page's window, with the objects that the main process has added. */
export const bridged = window as Window & BridgedWindow;

/** Listens to one channel. The bridge's operations are named like React hooks, but aren't hooks. */
export function listenTo<Name extends keyof Listens>(
  operation: Name,
  listener: Parameters<Listens[Name]>[0],
): Remover | undefined {
  const listens: Listens | undefined = bridged.deskhost;
  return listens?.[operation](listener);
}
