/*
 * Checks that an extension, a type or a type group is enough for a match, and that a missing type
 * is refused unless the list is empty.
 */
import { expect, test } from 'vitest';
import { isAcceptedFile } from './accepted-file.ts';

// In the last row the second entry is " .txt" with its space, so ".txt" doesn't match.
test.each([
  ['', 'anything', '', true],
  ['.csv', 'list.csv', 'text/csv', true],
  ['.csv', 'LIST.CSV', 'text/csv', true],
  ['.TXT,text/csv', 'list.CSV', 'text/csv', true],
  ['.csv', 'list.csv', '', false],
  ['.csv', 'list.backup.csv', 'text/csv', true],
  ['.csv', 'csv', 'text/plain', false],
  ['image/*', 'photo', 'image/png', true],
  ['image/*', 'photo.png', 'video/mp4', false],
  ['.csv, .txt', 'notes.txt', 'text/plain', false],
])('accept "%s": %s of type "%s" -> %s', (accept, name, type, expected) => {
  expect(isAcceptedFile(accept, { name, type })).toBe(expected);
});
