import { mkdirSync } from 'node:fs';
import { homedir, tmpdir } from 'node:os';
import { join, resolve } from 'node:path';
import type { Folder } from '#platform/shell';

/**
 * Where the suite keeps its files. A user-data folder given at the start holds all the others, so that two runs never
 * meet; without one they are the user's own.
 */
export function chooseFolders(userData: string | undefined, name: string): Record<Folder, string> {
  const folders = userData === undefined ? ownFolders(name) : foldersIn(resolve(userData));
  try {
    mkdirSync(folders['user-data'], { recursive: true, mode: 0o700 });
    for (const folder of Object.values(folders)) mkdirSync(folder, { recursive: true });
  } catch (error) {
    throw new Error(`Tessaro can't keep its files in ${folders['user-data']}: ${(error as Error).message}`);
  }
  return folders;
}

function foldersIn(root: string): Record<Folder, string> {
  return {
    'user-data': root,
    temporary: join(root, 'temporary'),
    home: join(root, 'home'),
    documents: join(root, 'home', 'Documents'),
    logs: join(root, 'logs'),
  };
}

function ownFolders(name: string): Record<Folder, string> {
  const home = homedir();
  const parents: Partial<Record<NodeJS.Platform, string>> = {
    win32: process.env.APPDATA ?? join(home, 'AppData', 'Roaming'),
    darwin: join(home, 'Library', 'Application Support'),
  };
  const userData = join(parents[process.platform] ?? process.env.XDG_CONFIG_HOME ?? join(home, '.config'), name);
  return {
    'user-data': userData,
    temporary: tmpdir(),
    home,
    documents: join(home, 'Documents'),
    logs: join(userData, 'logs'),
  };
}
