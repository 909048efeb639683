/*
 * Compares each widget's widget.json with its entry in the shared code: displayName must equal
 * name, and the fields left after the destructuring must match exactly.
 */
import { expect, test } from 'vitest';
import { revealer, spotlight } from '#common';
import revealerFile from '../revealer/public/widget.json';
import spotlightFile from '../spotlight/public/widget.json';

test.each([
  [revealer, revealerFile],
  [spotlight, spotlightFile],
])(
  'the file in a widget says what the suite knows of $name',
  (known, { manifestVersion, displayName, description, ...file }) => {
    const { name, provenance, ...entry } = known;
    expect(file).toEqual(entry);
    expect(displayName).toBe(name);
  },
);
