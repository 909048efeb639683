import { triesToListen } from '#common/node';
import type { Log } from '../log.ts';
import type { SystemRecord } from '../system/system-record.ts';
import type { ShellServer } from './server.ts';

/** Below the ports that systems assign automatically, so that a saved one is free at the next start. */
const range = { first: 20_000, count: 12_000 };

type Listener = Pick<ShellServer, 'listen'>;

/**
 * Listens on the wanted port, or on the one that was saved for this user-data folder at its first start: the browser
 * stores the pages' data by port. Returns the saved port if it is taken. The pages then don't find their data in this
 * run.
 */
export async function listenOnOwnPort(
  server: Listener,
  wanted: number | undefined,
  record: SystemRecord,
  log: Log,
): Promise<number | undefined> {
  if (wanted !== undefined) {
    if (await triesToListen(server, wanted)) return undefined;
    throw new Error(`Port ${wanted} is taken by another program, or by the system`);
  }
  const kept = record.facts.port;
  if (kept !== undefined && (await triesToListen(server, kept))) return undefined;
  if (kept !== undefined) log.warn(`Port ${kept} is taken: for this run the pages don't find their own storage`);
  for (let tries = 0; tries < 50; tries += 1) {
    const port = range.first + Math.floor(Math.random() * range.count);
    if (!(await triesToListen(server, port))) continue;
    if (kept === undefined) record.change({ port });
    return kept;
  }
  throw new Error('No free port was found for the screen');
}
