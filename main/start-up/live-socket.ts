import { spawnSync } from 'node:child_process';

const connects =
  "require('node:net').connect(process.argv[1]).on('connect',()=>process.exit(0)).on('error',()=>process.exit(1))";

/** Makes an Electron program run the script as Node.js does, instead of starting the suite again. */
const env = { ...process.env, ELECTRON_RUN_AS_NODE: '1' };

/**
 * Whether another process listens on a local socket. The file alone doesn't tell: an instance that crashed leaves it
 * behind. The check runs in a separate process because this one blocks meanwhile. A timeout counts as yes, because two
 * instances would damage each other's data.
 */
export function isSocketAlive(path: string): boolean {
  return spawnSync(process.execPath, ['-e', connects, path], { env, timeout: 10_000 }).status !== 1;
}
