import { spawnSync } from 'node:child_process';

const connects =
  "require('node:net').connect(process.argv[1]).on('connect',()=>process.exit(0)).on('error',()=>process.exit(1))";

/** A program that is made with Electron would open itself once more, unless it is told to be Node.js. */
const env = { ...process.env, ELECTRON_RUN_AS_NODE: '1' };

/**
 * Whether somebody listens on a local socket, answered at once. A file alone says nothing: an instance that crashed
 * leaves it behind. Only another process can connect while this one waits. Where that takes too long somebody may be there:
 * two instances would spoil each other's data.
 */
export function isSocketAlive(path: string): boolean {
  return spawnSync(process.execPath, ['-e', connects, path], { env, timeout: 10_000 }).status !== 1;
}
