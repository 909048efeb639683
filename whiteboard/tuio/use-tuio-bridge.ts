import { useEffect } from 'react';
import type { TuioLogLevel } from './log.ts';
import { TuioClient } from './tuio-client.ts';

/** Shared by the whole page, because there is only one touch server. */
const client = new TuioClient();

/** Handles the touches of the panel's touch server while it is enabled. */
export function useTuioBridge(enabled: boolean, targetId: string, logLevel: TuioLogLevel = 'info'): void {
  useEffect(() => client.setTargetId(targetId), [targetId]);
  useEffect(() => client.setLogLevel(logLevel), [logLevel]);
  useEffect(() => {
    if (!enabled) return;
    client.connect();
    return () => client.disconnect();
  }, [enabled]);
}
