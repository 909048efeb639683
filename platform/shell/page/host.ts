import type { Remover } from '#common';
import type { PageHost } from '#platform/shell';
import type { ViewName } from '#platform/shell/wire';
import type { MainSocket } from './main-socket.ts';

export function createHost(name: ViewName, link: MainSocket, listeners: ChannelListeners): PageHost {
  return {
    platform: name.platform,
    args: name.args,
    processId: name.processId,
    send: (channel, ...args) => link.send({ type: 'send', channel, args }),
    call: (channel, ...args) => link.call(channel, args),
    listen: (channel, listener) => listeners.add(channel, listener),
    expose(key, api) {
      Object.defineProperty(window, key, { value: freezeAll(api), enumerable: true });
    },
    log(level, ...args) {
      link.send({ type: 'log', level, text: args.map(asText).join(' ') });
    },
  };
}

/**
 * The listeners of each channel. If one throws, the error is reported as the page's own, and the others are still
 * called.
 */
export class ChannelListeners {
  readonly #listeners = new Map<string, { call: (...args: unknown[]) => void }[]>();

  add(channel: string, call: (...args: unknown[]) => void): Remover {
    const entry = { call };
    this.#listeners.set(channel, [...(this.#listeners.get(channel) ?? []), entry]);
    return () => {
      const left = this.#listeners.get(channel)?.filter((other) => other !== entry) ?? [];
      this.#listeners.set(channel, left);
    };
  }

  tell(channel: string, args: readonly unknown[]): void {
    for (const { call } of this.#listeners.get(channel) ?? []) {
      try {
        call(...args);
      } catch (error) {
        reportError(error);
      }
    }
  }
}

function freezeAll<Api>(api: Api): Api {
  if (typeof api !== 'object' || api === null || ArrayBuffer.isView(api)) return api;
  for (const value of Object.values(api)) freezeAll(value);
  return Object.freeze(api);
}

function asText(value: unknown): string {
  if (typeof value === 'string') return value;
  if (value instanceof Error) return value.stack ?? String(value);
  try {
    return JSON.stringify(value) ?? String(value);
  } catch {
    return String(value);
  }
}
