import { copyFileSync, mkdirSync, readdirSync, renameSync, rmSync } from 'node:fs';
import { dirname, join, relative } from 'node:path';
import { retryWhileHeld, syncFile, syncFolder } from '#common/node';

/** Tells the program's version. */
const DESCRIPTION = 'package.json';

/**
 * Moves the files in `next` into the folder and takes away those that are no longer needed. Wherever this is cut off,
 * the program still starts: a file gives way to its successor at once, and not before the wholly new ones are there,
 * which that may need. The version changes last, so that a half exchange is found to be due again. Each of these steps is
 * on the disk before the next one starts, for the panel is switched off at the wall. `old` keeps the files that come back
 * if a later one can't be moved. No file can take the place of a folder.
 */
export function replaceContents(folder: string, next: string, old: string): void {
  const [present, coming] = [filesIn(folder), filesIn(next)];
  const paths = [...coming].filter((path) => path !== DESCRIPTION);
  const moved: string[] = [];
  try {
    for (const step of [
      paths.filter((path) => !present.has(path)),
      paths.filter((path) => present.has(path)),
      [DESCRIPTION],
    ]) {
      for (const path of step) {
        if (present.has(path)) retryWhileHeld(() => copyFileSync(join(folder, path), placeFor(path, old)));
        retryWhileHeld(() => renameSync(join(next, path), placeFor(path, folder)));
        moved.push(path);
      }
      for (const path of foldersOf(step)) syncFolder(join(folder, path));
    }
  } catch (error) {
    const isReplaced = (path: string) => present.has(path);
    // A file that stays in its new version may need the wholly new files, which then stay as well.
    const stays = moved
      .filter(isReplaced)
      .reverse()
      .filter((path) => !putBack(path, old, folder));
    if (stays.length === 0) for (const path of moved) if (!isReplaced(path)) remove(join(folder, path));
    throw error;
  }
  for (const path of present) if (!coming.has(path)) remove(join(folder, path));
}

/** Answers whether it could. One file that can't come back keeps none of the others from it. */
function putBack(path: string, old: string, folder: string): boolean {
  try {
    retryWhileHeld(() => renameSync(join(old, path), join(folder, path)));
    syncFile(join(folder, path));
    return true;
  } catch (error) {
    console.error(`The update failed, and the old "${path}" could not come back:`, error);
    return false;
  }
}

/** A file that nobody needs any more does no harm, and goes with the next update at the latest. */
function remove(path: string): void {
  try {
    retryWhileHeld(() => rmSync(path));
  } catch (error) {
    console.warn(`"${path}" is no longer needed, but can't be deleted:`, error);
  }
}

function filesIn(folder: string): Set<string> {
  const entries = readdirSync(folder, { recursive: true, withFileTypes: true });
  return new Set(
    entries
      .filter((entry) => !entry.isDirectory())
      .map(({ parentPath, name }) => relative(folder, join(parentPath, name))),
  );
}

/** Those that hold the files, and those that hold these folders: each may be new. */
function foldersOf(paths: readonly string[]): Set<string> {
  const folders = new Set<string>();
  for (const path of paths) {
    for (let folder = dirname(path); !folders.has(folder); folder = dirname(folder)) folders.add(folder);
  }
  return folders;
}

function placeFor(path: string, folder: string): string {
  const place = join(folder, path);
  mkdirSync(dirname(place), { recursive: true });
  return place;
}
