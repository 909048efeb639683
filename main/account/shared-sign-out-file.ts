import { mkdirSync, readFileSync, writeFileSync } from 'node:fs';
import { dirname, join } from 'node:path';
import { URL_SCHEME } from '#common';
import { shell } from '#platform/shell';
import { deploymentSettings } from '../configuration/index.ts';

const FILE_NAME = 'FileWatcher.data';

/**
 * The file through which the maker's apps on one computer sign out together. It contains only the newest sign-out
 * token. All these apps rely on its path and format.
 */
export const sharedSignOutFile = {
  get path(): string {
    return join(directoryPath(), FILE_NAME);
  },

  ensureFileExists(): void {
    write('', 'a');
  },

  write(token: string): void {
    write(token, 'w');
  },

  /** Returns undefined if there is no file. */
  read(): string | undefined {
    try {
      return readFileSync(this.path, 'utf8');
    } catch (error) {
      if ((error as NodeJS.ErrnoException).code === 'ENOENT') return undefined;
      throw error;
    }
  },
};

function directoryPath(): string {
  const { application, platform } = shell();
  if (platform !== 'darwin') return join(application.folder('documents'), 'Quilvane Apps');
  const home = application.folder('home');
  if (!process.env.APP_SANDBOX_CONTAINER_ID) {
    return join(home, 'Library', 'Application Support', 'vad.oririrazerezi.shared');
  }
  // A sandboxed app's home lies four levels below the user's own.
  const group = [deploymentSettings().appleTeamPrefix, URL_SCHEME].filter(Boolean).join('.');
  return join(home, '..', '..', '..', '..', 'Library', 'Group Containers', group);
}

function write(text: string, flag: 'a' | 'w'): void {
  const { path } = sharedSignOutFile;
  mkdirSync(dirname(path), { recursive: true });
  writeFileSync(path, text, { flag });
}
