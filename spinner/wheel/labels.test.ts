import { expect, test } from 'vitest';
import { fitLabels } from './labels.ts';
import { wheelSize } from './wheel-size.ts';

const measure = (text: string, fontSize: number) => 0.55 * fontSize * text.length;

test('in the window that opens first, the longest name of a continent is whole, and a longer one is cut', () => {
  const titles = [
    'Afryka',
    'Antarktyda',
    'Azja',
    'Australia',
    'Europa',
    'Ameryka Południowa',
    'Ameryka Południowa i Północna',
  ];
  const labels = fitLabels(titles, wheelSize({ width: 500, height: 478 }, 0, titles.length), measure);
  expect(labels.map(({ text }) => text)).toEqual([...titles.slice(0, -1), 'Ameryka Południowa']);
});
