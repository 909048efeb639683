import { execFile } from 'node:child_process';
import { readdir } from 'node:fs/promises';
import type { Platform } from '#platform/shell';
import { receiverFolders } from './receiver-folders.ts';

/** How to find out on each system whether the Corvela receiver is installed. None of them rejects. */
export const installChecks: Readonly<Record<Platform, () => Promise<boolean>>> = {
  win32: async () => {
    for (const folder of receiverFolders()) if (await holdsProgram(folder)) return true;
    return false;
  },
  /** Asks Spotlight, the system's file index. */
  darwin: () =>
    new Promise((resolve) => {
      execFile('mdfind', ['kMDItemCFBundleIdentifier = com.quilvane.corvela.receiver'], (error, output, complaint) =>
        resolve(!error && complaint === '' && output !== ''),
      );
    }),
  linux: async () => false,
};

async function holdsProgram(folder: string): Promise<boolean> {
  try {
    const files = await readdir(folder);
    console.log(`Folder exists: ${folder}`);
    const found = files.some((name) => name.toLowerCase().endsWith('.exe'));
    if (!found) console.warn(`No .exe files found in the folder: ${folder}`);
    return found;
  } catch {
    console.warn('Folder does not exist:', folder);
    return false;
  }
}
