/*
 * Checks that texts are escaped for storage and come back as typed, and that lists with merge data
 * are recoloured on reading. The records hold only the fields that the conversion reads, hence the
 * casts.
 */
import { expect, test } from 'vitest';
import type { SpinnerConfig } from './spinner-config.ts';
import { fromStored, toStored } from './stored-text.ts';

const config = (text: string, fields: object = {}) =>
  ({
    spinnerList: [{ list_name: text, list_value: [{ title: text, color: '', ...fields }] }],
  }) as unknown as SpinnerConfig;

// The second and third texts contain escape sequences of their own. Decoding `100%28` would give
// `100(`, so the original has to be stored beside it.
test.each([
  ['Max (7b) < 5; 6', 'Max %287b%29 &lt%3B 5%3B 6', undefined],
  ['100%28', '100%28', '100%28'],
  ['&lt;b> &amp; (a) (b)', '&lt%3Bb&gt%3B &amp%3B %28a%29 (b)', '&lt;b> &amp; (a) (b)'],
])('"%s" is stored as "%s", and read as it was typed', (typed, stored, kept) => {
  const record = toStored(config(typed)) as SpinnerConfig;
  expect(record.spinnerList[0]).toMatchObject({ list_name: stored, list_value: [{ title: stored }] });
  expect(record.spinnerList[0]).toHaveProperty('typed_name', kept);
  expect(fromStored(record)).toEqual(config(typed));
});

test('the items of a merged list get new colours by theme and position', () => {
  const items = ['Ada', 'Ben'].map((title) => ({ title, color: '#F05E0C' }));
  const list = { list_name: '7b', list_value: items, style: { id: '2' } };
  const colorsOf = (fields: object) =>
    fromStored({ spinnerList: [{ ...list, ...fields }] } as unknown as SpinnerConfig).spinnerList[0]!.list_value.map(
      ({ color }) => color,
    );
  // The presence of `names` triggers the new colours; its contents aren't read. These are the
  // first two colours of theme 2.
  expect(colorsOf({ names: { '1 Ada': 5, '1 Ben': 6 } })).toEqual(['#429BDF', '#9955C6']);
  // The default lists have their own colours.
  expect(colorsOf({})).toEqual(['#F05E0C', '#F05E0C']);
});

test.each([
  ['that of another title', 'Ada%29', 'Ada)'],
  ['a number', 5, 'Ada)'],
])('the stored original of a title is ignored if it is %s', (_, typed, shown) => {
  // `Ben)` would be stored as `Ben%29`, which doesn't match `Ada%29`, and 5 isn't a string. In
  // both cases the stored title is decoded instead.
  const { spinnerList } = fromStored(config('Ada%29', { typed: typed === 5 ? 5 : 'Ben)' }));
  expect(spinnerList[0]!.list_value).toEqual([{ title: shown, color: '' }]);
});
