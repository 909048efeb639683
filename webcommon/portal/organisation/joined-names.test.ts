/*
 * Checks the joining of zero to three names, including a last separator that begins with a letter.
 */
import { expect, test } from 'vitest';
import { joinedNames } from './joined-names.ts';

test.each([
  [[], ', and ', ''],
  [['a.ru'], ', and ', 'a.ru'],
  [['a.ru', 'b.ru'], ', and ', 'a.ru, and b.ru'],
  [['a.ru', 'b.ru', 'c.ru'], 'и ', 'a.ru, b.ru и c.ru'],
])('%j joined by "%s"', (names, and, text) => expect(joinedNames(names, ', ', and)).toBe(text));
