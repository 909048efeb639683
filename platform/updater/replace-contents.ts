import { copyFileSync, mkdirSync, readdirSync, renameSync, rmSync } from 'node:fs';
import { dirname, join, relative } from 'node:path';

/** Tells the program's version. */
const DESCRIPTION = 'package.json';

/**
 * Moves the files in `next` into the folder and takes away those that are no longer needed. Wherever this is cut off,
 * the program still starts: a file gives way to its successor at once, and not before the wholly new ones are there,
 * which that may need. The version changes last, so that a half exchange is found to be due again. `old` keeps the files
 * that come back if a later one can't be moved. No file can take the place of a folder.
 */
export function replaceContents(folder: string, next: string, old: string): void {
  const [present, coming] = [filesIn(folder), filesIn(next)];
  const paths = [...coming].filter((path) => path !== DESCRIPTION);
  const moved: string[] = [];
  try {
    for (const path of [
      ...paths.filter((path) => !present.has(path)),
      ...paths.filter((path) => present.has(path)),
      DESCRIPTION,
    ]) {
      if (present.has(path)) copyFileSync(join(folder, path), placeFor(path, old));
      renameSync(join(next, path), placeFor(path, folder));
      moved.push(path);
    }
  } catch (error) {
    for (const path of moved) {
      if (present.has(path)) renameSync(join(old, path), join(folder, path));
      else rmSync(join(folder, path));
    }
    throw error;
  }
  for (const path of present) if (!coming.has(path)) rmSync(join(folder, path));
}

function filesIn(folder: string): Set<string> {
  const entries = readdirSync(folder, { recursive: true, withFileTypes: true });
  return new Set(
    entries
      .filter((entry) => !entry.isDirectory())
      .map(({ parentPath, name }) => relative(folder, join(parentPath, name))),
  );
}

function placeFor(path: string, folder: string): string {
  const place = join(folder, path);
  mkdirSync(dirname(place), { recursive: true });
  return place;
}
