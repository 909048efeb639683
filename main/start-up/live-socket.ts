import { spawnSync } from 'node:child_process';

const connects =
  "require('node:net').connect(process.argv[1]).on('connect',()=>process.exit(0)).on('error',()=>process.exit(1))";

/**
 * Whether somebody listens on a local socket, answered at once. A file alone says nothing: an instance that crashed
 * leaves it behind. Only another process can connect while this one waits.
 */
export function isSocketAlive(path: string): boolean {
  return spawnSync(process.execPath, ['-e', connects, path], { timeout: 2000 }).status === 0;
}
