import { existsSync, rmSync } from 'node:fs';
import { createServer, type Server } from 'node:net';
import { join } from 'node:path';
import { shell } from '#platform/shell';
import { isSocketAlive } from './live-socket.ts';

let server: Server | undefined;

/**
 * Returns true for the first instance of this user. On macOS before version 14 the lock is a local socket that the
 * first instance keeps open.
 */
export function acquireSingleInstanceLock(): boolean {
  try {
    const { platform, application } = shell();
    const ownLock = platform === 'darwin' && getMacOSMajorVersion() < 14;
    return ownLock ? listenOnLockSocket() : application.requestSingleInstanceLock();
  } catch (error) {
    console.error('No single-instance lock:', error);
    releaseSingleInstanceLock();
    return false;
  }
}

export function releaseSingleInstanceLock(): void {
  server?.close();
  server = undefined;
}

/** Returns 0 on other systems. Kernel release 20 is macOS 11. */
export function getMacOSMajorVersion(): number {
  const { platform, application } = shell();
  if (platform !== 'darwin') return 0;
  const kernel = Number.parseInt(application.kernelRelease, 10);
  return kernel >= 20 ? kernel - 9 : 10;
}

function listenOnLockSocket(): boolean {
  const path = join(shell().application.folder('temporary'), 'tessaro.sock');
  if (existsSync(path)) {
    if (isSocketAlive(path)) return false;
    rmSync(path);
  }
  server = createServer((socket) => socket.end()).listen(path);
  server.on('error', (error) => {
    console.error('The lock socket failed:', error);
    releaseSingleInstanceLock();
  });
  server.unref();
  return server.listening;
}
