import type { BridgedWindow, Deskhost } from '#bridge';
import type { Remover } from '#common';

/** The page's window with the objects that the main process put on it. */
export const bridged = window as Window & BridgedWindow;

type Listening = 'useMenuListener' | 'useLocalizationListener' | 'useSignInStatusListener';

/** Hears the events of one channel as JSON text. The bridge names these operations like React's hooks; they are none. */
export function listenTo(operation: Listening, listener: Parameters<Deskhost[Listening]>[0]): Remover | undefined {
  return bridged.deskhost?.[operation](listener);
}
