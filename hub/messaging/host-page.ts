import type { Remover } from '#common';
import type { MessageEnvelope } from '../protocol/index.ts';

/** What the desktop puts on a page's window to reach the main process with hub frames. */
export interface MessagingBridge {
  postMessage(frame: MessageEnvelope, targetOrigin: string): void;
  addEventListener(listener: (frame: MessageEnvelope) => void): Remover;
}

/** What the desktop tells a widget's page about itself. */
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

/** What this library uses of the page that it runs in: its window's members, all of them optional. */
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

/** The running page's window; in a process without pages it has none of the members. */
export function hostPage<Page extends HostPage>(): Page {
  return globalThis as unknown as Page;
}
