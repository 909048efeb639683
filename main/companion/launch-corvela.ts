import { spawn } from 'node:child_process';
import { existsSync } from 'node:fs';
import { join } from 'node:path';
import { shell } from '#platform/shell';
import { openInBrowser } from '../links/index.ts';
import { receiverFolders } from './receiver-folders.ts';

/** Starts the Corvela receiver: its program if it is found, else whatever the system opens its addresses with. */
export async function launchCorvela(): Promise<void> {
  if (shell().platform === 'win32') {
    const program = receiverFolders()
      .map((folder) => join(folder, 'Corvela Receiver.exe'))
      .find((path) => existsSync(path));
    if (program && (await startProgram(program))) return;
  }
  openInBrowser('corvela://open');
}

/** Starts a program that outlives the suite. Returns whether it started. */
function startProgram(path: string): Promise<boolean> {
  return new Promise((resolve) => {
    const program = spawn(path, [], { detached: true, stdio: 'ignore' });
    program.once('spawn', () => resolve(true));
    program.once('error', (error) => {
      console.error('The Corvela receiver could not be started:', error);
      resolve(false);
    });
    program.unref();
  });
}
