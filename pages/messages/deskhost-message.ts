import { useEffect, useEffectEvent } from 'react';
import { fromText, type JsonText, type WindowEvent, type WindowEventChannel } from '#bridge';

type Relayed = WindowEvent<typeof WindowEventChannel.MENU | typeof WindowEventChannel.LOCALIZATION>;

/** A window event on its way through the page, in which every listener hears it. */
export interface DeskhostWindowMessage {
  name: 'deskhost';
  msg: JsonText<Relayed>;
}

export function postDeskhostMessage(msg: JsonText<Relayed>): void {
  const message: DeskhostWindowMessage = { name: 'deskhost', msg };
  window.postMessage(message, window.origin);
}

/** Hears the main process's events by way of `useDeskhostMessageHooks`. */
export function useDeskhostMessages(onEvent: (event: Relayed) => void): void {
  const hear = useEffectEvent(onEvent);
  useEffect(() => {
    const listener = ({ data, source }: MessageEvent) => {
      // Only the page itself relays events; other windows can post here too.
      if (source === window && isDeskhostMessage(data)) hear(fromText(data.msg));
    };
    window.addEventListener('message', listener);
    return () => window.removeEventListener('message', listener);
  }, []);
}

function isDeskhostMessage(data: unknown): data is DeskhostWindowMessage {
  return (data as Partial<DeskhostWindowMessage> | null)?.name === 'deskhost';
}
