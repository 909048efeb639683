import { contextBridge, ipcRenderer } from 'electron';
import type { InstallBridge, PageHost, Platform } from '#platform/shell';
import { readArgument } from './own-arguments.ts';

/**
 * Runs first in a page of the suite, isolated from the page's own scripts, and connects its bridge to the main process.
 * Frames inside the page have no bridge, and reach their parent as in any browser.
 */
export function startPreload(install: InstallBridge): void {
  const listeners = new Map<string, readonly { call: (...args: unknown[]) => void }[]>();

  ipcRenderer.on('tessaro:event', (_event, channel: string, args: readonly unknown[]) => {
    for (const { call } of listeners.get(channel) ?? []) {
      try {
        call(...args);
      } catch (error) {
        reportError(error);
      }
    }
  });

  const host: PageHost = {
    platform: (readArgument('suite-platform') ?? process.platform) as Platform,
    args: process.argv,
    processId: process.pid,
    send: (channel, ...args) => ipcRenderer.send('tessaro:send', channel, args),
    call: async (channel, ...args) => {
      // Errors are passed as values, because Electron adds text of its own to the message of a rejected call.
      const answer = await ipcRenderer.invoke('tessaro:call', channel, args);
      if ('value' in answer) return answer.value;
      throw Object.assign(new Error(answer.message), { name: answer.name });
    },
    listen(channel, call) {
      const entry = { call };
      listeners.set(channel, [...(listeners.get(channel) ?? []), entry]);
      return () => {
        const others = (listeners.get(channel) ?? []).filter((other) => other !== entry);
        listeners.set(channel, others);
      };
    },
    expose: (name, api) => contextBridge.exposeInMainWorld(name, api),
    log: (level, ...args) => ipcRenderer.send('tessaro:log', level, args.map(asText).join(' ')),
  };

  install(host);
  ipcRenderer.send('tessaro:started');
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
