import { expect, test } from 'vitest';
import { isValidNameString, sanitizeNameString } from './project-name.ts';

test.each([
  ['Biology: roots.', 'Biology roots', false],
  ['a/b\\c?d%e*f|g"h<i>j:k;l(m)n#o@p!q.r', 'abcdefghijklmnopqr', false],
  ['الجذور 1-2', 'الجذور 1-2', true],
  [`..${'x'.repeat(128)}`, 'x'.repeat(128), false],
  ['x'.repeat(129), 'x'.repeat(128), false],
  [`${'x'.repeat(127)}🌱`, 'x'.repeat(127), false],
  ['...', '', false],
  ['', '', false],
])('the name "%s" becomes "%s"', (name, clean, isValid) => {
  expect(sanitizeNameString(name)).toBe(clean);
  // Twice, because the result must not depend on earlier calls.
  expect([isValidNameString(name), isValidNameString(name)]).toEqual([isValid, isValid]);
});
