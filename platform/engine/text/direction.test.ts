import { expect, test } from 'vitest';
import { isRightToLeft } from './direction.ts';
import { preferRightToLeft, toRichText } from './rich-text.ts';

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
