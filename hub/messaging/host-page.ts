import type { Remover } from '#common';
import type { MessageEnvelope } from '../protocol/index.ts';

/** The bridge on a page's window that transfers hub frames to and from the main process. */
export interface MessagingBridge {
  postMessage(frame: MessageEnvelope, targetOrigin: string): void;
  addEventListener(listener: (frame: MessageEnvelope) => void): Remover;
}

/** What the desktop tells a widget's page about its channel. */
export interface WidgetBridge {
  channelId?: string;
  token?: string;
  transportType?: string;
}

interface PageMessage {
  data?: unknown;
  origin?: string;
  source?: unknown;
}

/** The members of the page's window that this library uses, all of them optional. */
export interface HostPage {
  readonly location?: { readonly href: string };
  readonly history?: { readonly state: unknown; replaceState(state: unknown, unused: string, url: string): void };
  readonly sessionStorage?: { getItem(key: string): string | null; setItem(key: string, value: string): void };
  readonly parent?: unknown;
  addEventListener?(type: string, listener: (event: PageMessage) => void): void;
  removeEventListener?(type: string, listener: (event: PageMessage) => void): void;

  readonly qvnMessaging?: MessagingBridge;
  readonly deskhostWidget?: WidgetBridge;
}

/** Returns the running page's window. In a process without pages, the result has none of the members. */
export function hostPage<Page extends HostPage>(): Page {
  return globalThis as unknown as Page;
}
