import { expect, test } from 'vitest';
import type { AppSettings } from './app-settings.ts';
import { planSync, settingsInCloud } from './plan-sync.ts';

const list = { id: 1, list_name: '7b', last_modified_date: 2, last_accessed_date: 2 };
const copy = { _updatedTime: 2, spinnerList: [list], deletedLists: {}, drafts: {} };

test.each([
  ['nothing exists', undefined, undefined, undefined],
  ['the cloud has the same settings from another program', { _platform: 'web', ...copy }, copy, { upload: undefined }],
  ['the cloud has its fields in another order', reversed(copy), copy, { upload: undefined }],
  ['the cloud has nothing', undefined, copy, { copy, upload: copy }],
  ['only the cloud has settings', copy, undefined, { copy, upload: undefined }],
])('a merge uploads only what the cloud lacks: %s', (_, cloud, known, met) => {
  const result = planSync('Spinner', cloud, known);
  if (met) expect(result).toMatchObject(met);
  else expect(result).toBeUndefined();
});

test('invalid settings from the cloud throw an error, so that they are never overwritten', () => {
  expect(settingsInCloud({})).toBeUndefined();
  expect(settingsInCloud(null)).toBeUndefined();
  for (const answer of ['text', [list], 3]) expect(() => settingsInCloud(answer)).toThrow();
});

function reversed(settings: AppSettings): AppSettings {
  return Object.fromEntries(Object.entries(settings).reverse());
}
