import { readFileSync, writeFileSync } from 'node:fs';

/** Leaves a file alone that has this text already: the account that starts the program may only read the folder. */
export function writeIfChanged(path, text) {
  try {
    if (readFileSync(path, 'utf8') === text) return;
  } catch {
    // There is no such file yet.
  }
  writeFileSync(path, text);
}
