import { mkdirSync, readdirSync, readFileSync, writeFileSync } from 'node:fs';
import { join } from 'node:path';
import { beforeEach, expect, test, vi } from 'vitest';
import { installShell, shell } from '#platform/shell';
import { createTestShell } from '#platform/shell/browser';
import { settingsStore } from './settings-store.ts';

const folder = () => shell().application.folder('user-data');
const file = () => join(folder(), 'settings.json');

beforeEach(() => installShell(createTestShell()));

test('several settings can be stored, and an unknown one is undefined', () => {
  expect(settingsStore.get('FIRST_RUN')).toBeUndefined();
  settingsStore.set('FIRST_RUN', false);
  settingsStore.set('featureFlags', { APP_STORES: true });
  expect([settingsStore.get('FIRST_RUN'), settingsStore.get('featureFlags'), settingsStore.get('toString')]).toEqual([
    false,
    { APP_STORES: true },
    undefined,
  ]);
});

test('a copy of a damaged file is kept beside the new one', () => {
  writeFileSync(file(), '{"a":');
  settingsStore.set('b', 1);
  expect(JSON.parse(readFileSync(file(), 'utf8'))).toEqual({ b: 1 });
  const kept = readdirSync(folder()).find((name) => name.includes('damaged'))!;
  expect(readFileSync(join(folder(), kept), 'utf8')).toBe('{"a":');
});

test('a settings file that can’t be read causes no error, and isn’t overwritten', () => {
  const error = vi.spyOn(console, 'error').mockReturnValue();
  mkdirSync(file());
  expect(settingsStore.get('a')).toBeUndefined();
  settingsStore.set('a', 1);
  expect(readdirSync(file())).toEqual([]);
  expect(error).toHaveBeenCalledTimes(2);
  error.mockRestore();
});
