import { useEffect, useEffectEvent } from 'react';
import { fromText, type JsonText, type WindowEvent, type WindowEventChannel } from '#bridge';

type Relayed = WindowEvent<typeof WindowEventChannel.MENU | typeof WindowEventChannel.LOCALIZATION>;

/** A window event, as it is posted within the page, so that every listener gets it. */
export interface DeskhostWindowMessage {
  name: 'deskhost';
  msg: JsonText<Relayed>;
}

export function postDeskhostMessage(msg: JsonText<Relayed>): void {
  const message: DeskhostWindowMessage = { name: 'deskhost', msg };
  window.postMessage(message, window.origin);
}

/** Listens to the main process's events. The page must use `useDeskhostMessageHooks`, which passes them on. */
export function useDeskhostMessages(onEvent: (event: Relayed) => void): void {
  const hear = useEffectEvent(onEvent);
  useEffect(() => {
    const listener = ({ data, source }: MessageEvent) => {
      // Accept only events from this page, because other windows can post messages here, too.
      if (source === window && isDeskhostMessage(data)) hear(fromText(data.msg));
    };
    window.addEventListener('message', listener);
    return () => window.removeEventListener('message', listener);
  }, []);
}

function isDeskhostMessage(data: unknown): data is DeskhostWindowMessage {
  return (data as Partial<DeskhostWindowMessage> | null)?.name === 'deskhost';
}
