import { expect, test } from 'vitest';
import { getStrLimit } from './center-result.tsx';
import { fitLabels } from './labels.ts';
import { wheelSize } from './wheel-size.ts';

const measure = (text: string, fontSize: number) => 0.6 * fontSize * text.length;
const firstWindow = { width: 500, height: 478 };
const labelsOf = (titles: readonly string[]) =>
  fitLabels(titles, wheelSize(firstWindow, 0, titles.length), measure).map(({ lines }) => lines.join(' / '));

const others = (count: number) => Array.from({ length: count }, (_, at) => `No. ${at}`);

test.each([
  ['a short name has one line', 'Ada', 7, 'Ada'],
  ['a long name has two lines', 'Ameryka Południowa', 6, 'Ameryka / Południowa'],
  ['a long name among twelve has two lines', 'Maximiliana Katharina', 11, 'Maximiliana / Katharina'],
  ['a long double name breaks after its hyphen', 'Maximiliane-Charlotte', 11, 'Maximiliane- / Charlotte'],
  ['a very long name is cut off', 'Constantin Alexander Maria von Hohenstein', 11, 'Constantin / Alexander Maria v'],
  ['a single long word is cut off', 'Donaudampfschifffahrtsgesellschaft', 11, 'Donaudampfschifffa'],
])('in a window of default size, %s', (_, name, beside, shown) => {
  expect(labelsOf([name, ...others(beside)])[0]).toBe(shown);
});

test('long names don’t make the labels smaller than 8 pixels', () => {
  const titles = ['Constantin Alexander Maria von Hohenstein', 'Donaudampfschifffahrtsgesellschaft', ...others(10)];
  for (const { fontSize } of fitLabels(titles, wheelSize(firstWindow, 0, titles.length), measure)) {
    expect(fontSize).toBeGreaterThan(8);
  }
});

test('a long result is cut after a whole character', () => {
  expect(getStrLimit(`${'x'.repeat(28)}👩‍🏫 and more`, 30)).toBe(`${'x'.repeat(28)}...`);
});
