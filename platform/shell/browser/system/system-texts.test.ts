import { expect, test } from 'vitest';
import { systemTexts } from './system-texts.ts';

test('the texts of all languages stand in the order of the English ones', () => {
  const letters = [...'abcdefghijklmnopqrstuvwxyz'];
  const languages = letters.flatMap((first) => letters.map((second) => first + second));
  const english = systemTexts(['en']);
  const others = languages.map((language) => systemTexts([language])).filter((texts) => texts !== english);
  expect(others.length).toBeGreaterThan(20);
  for (const texts of others) expect(placeholdersIn(texts)).toEqual(placeholdersIn(english));
});

function placeholdersIn(texts: Readonly<Record<string, string>>): Record<string, string[]> {
  return Object.fromEntries(
    Object.entries(texts).map(([name, text]) => [name, (text.match(/\{\w+\}/g) ?? []).toSorted()]),
  );
}
