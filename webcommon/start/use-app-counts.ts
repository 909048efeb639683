import { useEffect, useState } from 'react';
import type { MicroAppName } from '#common';
import type { HostMessages } from '../host/index.ts';
import { type HostState, initialHostState, reduceHostMessage } from './host-state.ts';

/** The number of the app's open windows, and whether the maximum is reached, as reported by the host. */
export function useAppCounts(messages: HostMessages, app: MicroAppName): { openWindows: number; isFull: boolean } {
  const [{ openWindows, maxWindows }, setState] = useState<HostState>(initialHostState);
  useEffect(
    () => messages.listen((message) => setState((state) => ({ ...state, ...reduceHostMessage(message, app) }))),
    [messages, app],
  );
  return { openWindows, isFull: maxWindows > 0 && openWindows >= maxWindows };
}
