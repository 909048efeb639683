import { useEffect, useEffectEvent } from 'react';
import type { WindowEvent } from '#bridge';

/** A window event on its way through the page, in which every listener hears it. */
export interface DeskhostWindowMessage {
  name: 'deskhost';
  /** The event's JSON text. */
  msg: string;
}

export function postDeskhostMessage(msg: string): void {
  const message: DeskhostWindowMessage = { name: 'deskhost', msg };
  window.postMessage(message, window.origin);
}

/** Hears the main process's events by way of `useDeskhostMessageHooks`. */
export function useDeskhostMessages(onEvent: (event: WindowEvent) => void): void {
  const hear = useEffectEvent(onEvent);
  useEffect(() => {
    const listener = ({ data, source }: MessageEvent) => {
      // Only the page itself relays events; other windows can post here too.
      if (source === window && isDeskhostMessage(data)) hear(JSON.parse(data.msg));
    };
    window.addEventListener('message', listener);
    return () => window.removeEventListener('message', listener);
  }, []);
}

function isDeskhostMessage(data: unknown): data is DeskhostWindowMessage {
  return (data as Partial<DeskhostWindowMessage> | null)?.name === 'deskhost';
}
