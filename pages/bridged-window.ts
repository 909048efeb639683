import type { BridgedWindow, Listens } from '#bridge';
import type { Remover } from '#common';

/** The page's window with the objects that the main process put on it. */
export const bridged = window as Window & BridgedWindow;

/** Hears what one channel carries. The bridge names these operations like React's hooks; they are none. */
export function listenTo<Name extends keyof Listens>(
  operation: Name,
  listener: Parameters<Listens[Name]>[0],
): Remover | undefined {
  const listens: Listens | undefined = bridged.deskhost;
  return listens?.[operation](listener);
}
