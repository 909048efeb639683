import { type AppMessageType, isHostMessage } from '#common';
import type { HostMessages } from './host.ts';

/** What the whiteboard app puts into the pages of its web view: on one system it takes texts, on the other records. */
interface WhiteboardWindow {
  zenthra?: { postMessage(text: string): void };
  webkit?: { messageHandlers?: { zenthra?: { postMessage(record: object): void } } };
}

/** The whiteboard app shows the page in a frame or in its web view, where it delivers messages as if they were the page's own. */
export function whiteboardMessages(): HostMessages {
  const { zenthra, webkit } = window as WhiteboardWindow;
  const { parent } = window;
  return {
    send: (type: AppMessageType) => {
      const message = { type, name: window.name };
      // Any page may frame the app, and there is nothing in this that it may not know.
      if (parent !== window) parent.postMessage(message, '*');
      else if (zenthra) zenthra.postMessage(JSON.stringify(message));
      else webkit?.messageHandlers?.zenthra?.postMessage(message);
    },
    listen: (listener) => {
      const hear = ({ source, data }: MessageEvent<unknown>) => {
        const isFromHost = source === parent || source === window;
        if (isFromHost && isHostMessage(data)) listener(data);
      };
      window.addEventListener('message', hear);
      return () => window.removeEventListener('message', hear);
    },
  };
}
