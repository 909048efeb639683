import { expect, test } from 'vitest';
import { TextAlignment } from '../vocabulary.ts';
import { directionsOf, isRightToLeft } from './direction.ts';
import { preferRightToLeft, toRichText, withAlignment } from './rich-text.ts';

test.each([
  ['أنا أحب المدرسة', true, true],
  ['Translate: أنا أحب المدرسة', false, true],
  ['«PDF» هو ملف', false, true],
  ['How are you?', false, false],
  ['3 + 4 = ٧', false, false],
  ['', false, false],
])('"%s" is right-to-left: %s, and if typed on an Arabic page: %s', (plain, expected, expectedInArabic) => {
  const text = toRichText(plain);
  expect(isRightToLeft(text.paragraphs[0]!)).toBe(expected);
  expect(isRightToLeft(preferRightToLeft(text).paragraphs[0]!)).toBe(expectedInArabic);
});

test('on an Arabic page an English sentence with an Arabic word runs from left to right once it is aligned there', () => {
  const text = preferRightToLeft(toRichText('The word مدرسة means "school".'));
  expect(isRightToLeft(text.paragraphs[0]!)).toBe(true);
  expect(isRightToLeft(withAlignment(text, 0, 0, TextAlignment.Left).paragraphs[0]!)).toBe(false);
});

test.each([
  ['both brackets around a Latin word follow the Arabic before them', 'كتاب (m.) book', 'RRRRRRLRRRLLLL'],
  ['so do they if Latin follows directly', 'كتاب (m) to', 'RRRRRRLRRLL'],
  ['brackets after a Latin word stay with it', 'كتاب book (m) to', 'RRRRRLLLLLLLLLLL'],
  ['an Arabic letter within them decides in an Arabic line', 'ab (c د) e', 'LLRRLRRRRL'],
  ['a bracket without its other half is like any other sign', 'كتاب (m to', 'RRRRRRLLLL'],
])('%s', (_, line, expected) => {
  const directions = directionsOf([...line], true);
  expect(directions.map((isRightToLeft) => (isRightToLeft ? 'R' : 'L')).join('')).toBe(expected);
});
