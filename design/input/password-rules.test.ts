/*
 * Checks which rules sample passwords meet, in display order.
 */
import { expect, test } from 'vitest';
import { passwordRules } from './password-rules.ts';

// "Abcdefg1" has exactly 8 characters, the lowest length that passes.
test.each([
  ['', []],
  ['Abcdefg1', ['characters', 'number', 'lowercase', 'uppercase']],
  ['abcdefgh', ['characters', 'lowercase']],
  ['ÀÉÎÕÜ123', ['characters', 'number']],
  ['Ab1', ['number', 'lowercase', 'uppercase']],
])('the password "%s" meets the rules %j', (password, rules) => {
  // Keeps the last part of the id, such as "number".
  const met = passwordRules.filter((rule) => rule.met(password)).map((rule) => rule.id.split('.').at(-1));
  expect(met).toEqual(rules);
});
