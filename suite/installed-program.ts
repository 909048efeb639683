import { existsSync, readFileSync } from 'node:fs';
import { join } from 'node:path';
import type { UpdatedProgram } from '#platform/updater';

/** Returns the version from the file beside the program. `folder` is that of the main script. */
export function readVersion(folder: string): string {
  return describe(folder).version;
}

/** Returns the program if it may be updated; undefined in the source folder, where only builds change it. */
export function findInstalledProgram(folder: string): UpdatedProgram | undefined {
  const { version, releaseKey } = describe(folder);
  if (releaseKey === undefined || existsSync(join(folder, '../../../tools/build.mjs'))) return undefined;
  return { folder: join(folder, '..'), version, publicKey: releaseKey };
}

function describe(folder: string): { version: string; releaseKey?: string } {
  return JSON.parse(readFileSync(join(folder, '../package.json'), 'utf8'));
}
