import { useEffect } from 'react';
import type { TuioLogLevel } from './log.ts';
import { TuioClient } from './tuio-client.ts';

/** The page's only client: there is one touch server, and one set of fingers. */
const client = new TuioClient();

/** Takes the touches of the panel's touch server while it is enabled. */
export function useTuioBridge(enabled: boolean, targetId: string, logLevel: TuioLogLevel = 'info'): void {
  useEffect(() => client.setTargetId(targetId), [targetId]);
  useEffect(() => client.setLogLevel(logLevel), [logLevel]);
  useEffect(() => {
    if (!enabled) return;
    client.connect();
    return () => client.disconnect();
  }, [enabled]);
}
