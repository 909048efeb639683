/*
 * Answers how a link is doing, asking it at most once every two seconds and giving callers in
 * between the same answer. A request that fails gives undefined instead of an error.
 */
import { withTimeout } from '#common';
import type { ConnectionInfo, PeerConnection } from './peer-connection.ts';

const FRESH_MS = 2000;
const TIMEOUT_MS = 1000;

/** Reads connection information from links, with a cache and a timeout. */
export class ConnectionDiagnostics {
  readonly #readings = new WeakMap<PeerConnection, { at: number; info: Promise<ConnectionInfo | undefined> }>();

  async read(connection: PeerConnection): Promise<ConnectionInfo | undefined> {
    if (!connection.getConnectionInfo) return undefined;
    const last = this.#readings.get(connection);
    if (last && Date.now() - last.at < FRESH_MS) return last.info;
    const info = ask(connection);
    // The promise is stored before it settles, so calls made meanwhile share one request.
    this.#readings.set(connection, { at: Date.now(), info });
    return info;
  }
}

async function ask(connection: PeerConnection): Promise<ConnectionInfo | undefined> {
  try {
    return await withTimeout(connection.getConnectionInfo?.(), TIMEOUT_MS);
  } catch {
    return undefined;
  }
}
