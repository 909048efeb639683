import type { Remover } from '#common';
import type { Platform } from './index.ts';

/** What the shell gives to the bridge script of a page. The page's own scripts never see it. */
export interface PageHost {
  readonly platform: Platform;
  /** The arguments of the page's process, the program first. */
  readonly args: readonly string[];
  readonly processId: number;
  send(channel: string, ...args: readonly unknown[]): void;
  /**
   * Calls a channel and returns the reply. Rejects if the main process has no function for the channel, or if the page
   * may not use it.
   */
  call(channel: string, ...args: readonly unknown[]): Promise<unknown>;
  listen(channel: string, listener: (...args: unknown[]) => void): Remover;
  /** Puts an object on the page's window under this name, frozen, before the page's first script. */
  expose(name: string, api: object): void;
  /** Sends a line of the page's log to the main process. It isn't written to the page's own console. */
  log(level: 'log' | 'debug' | 'info' | 'warn' | 'error', ...args: readonly unknown[]): void;
}

/** A bridge script's one export. */
export type InstallBridge = (host: PageHost) => void;
