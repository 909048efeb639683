import { useEffect, useState } from 'react';
import type { MicroAppName } from '#common';
import type { HostMessages } from '../host/index.ts';
import { reduceHostMessage } from './host-state.ts';

/** Maximum number of an app's windows in the whiteboard app, which may not send it. */
const maxHostedWindows = 4;

/** The number of the app's open windows as reported by the host, and whether the maximum is reached. */
export function useAppCounts(messages: HostMessages, app: MicroAppName): { openWindows: number; isFull: boolean } {
  const [openWindows, setOpenWindows] = useState(0);
  useEffect(
    () =>
      messages.listen((message) => setOpenWindows((before) => reduceHostMessage(message, app).openWindows ?? before)),
    [messages, app],
  );
  return { openWindows, isFull: openWindows >= maxHostedWindows };
}
