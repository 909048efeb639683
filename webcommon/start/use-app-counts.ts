import { useEffect, useState } from 'react';
import type { MicroAppName } from '#common';
import type { HostMessages } from '../host/index.ts';
import { type HostState, heard, initialHostState } from './host-state.ts';

/** How many windows of the app are open, and whether there can be more, as far as the host says so. */
export function useAppCounts(messages: HostMessages, app: MicroAppName): { openWindows: number; isFull: boolean } {
  const [{ openWindows, maxWindows }, setState] = useState<HostState>(initialHostState);
  useEffect(
    () => messages.listen((message) => setState((state) => ({ ...state, ...heard(message, app) }))),
    [messages, app],
  );
  return { openWindows, isFull: maxWindows > 0 && openWindows >= maxWindows };
}
