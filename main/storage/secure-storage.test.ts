import { mkdirSync, readdirSync, readFileSync, rmSync, writeFileSync } from 'node:fs';
import { dirname } from 'node:path';
import { beforeEach, expect, test, vi } from 'vitest';
import { installShell, shell } from '#platform/shell';
import { createTestShell } from '#platform/shell/browser';
import { answerStorageRequest } from './factory.ts';
import { EngagementStorage, MenuLayoutStorage, SignInStorage } from './modules.ts';
import { saveUnsavedData } from './unsaved-data.ts';

const store = EngagementStorage.getInstance();

beforeEach(() => {
  installShell(createTestShell());
  for (const level of ['warn', 'error'] as const) vi.spyOn(console, level).mockReturnValue();
});

function keptCopies(): string[] {
  return readdirSync(dirname(store.persistedFilePath)).filter((name) =>
    name.startsWith('engagement-storage.data.damaged'),
  );
}

test('a store that was never written has no data', () => {
  expect(store.getValue()).toBe('FILE NOT FOUND');
  expect(store.getModel()).toBeNull();
  expect(store.delete()).toContain('ENOENT');
});

test.each([
  ['an update replaces whole fields', { a: { y: 2 }, b: 3 }, { a: { x: 1 } }, { a: { x: 1 }, b: 3 }],
  ['an update removes undefined fields, and keeps null', { a: 1, b: 2 }, { a: undefined, b: null }, { b: null }],
])('%s', (_, stored, patch, result) => {
  store.setModel(stored);
  expect(store.updateModel(patch)).toBe('SUCCESS');
  expect(store.getModel()).toEqual(result);
});

test('the file is encrypted, and no temporary file is left', () => {
  store.setModel({ secret: 'a plain word' });
  expect(readFileSync(store.persistedFilePath, 'latin1')).not.toContain('plain');
  expect(readdirSync(dirname(store.persistedFilePath)).filter((name) => name.endsWith('.new'))).toEqual([]);
});

test.each([
  ['UPDATE', 'not json', /JSON/],
  ['UPDATE', '[1]', /not a JSON object/],
])('%s with the invalid value %s changes nothing', (action, value, answer) => {
  store.setModel({ kept: true });
  const before = readFileSync(store.persistedFilePath);
  expect(store.SecureStorageAction(action, value)).toMatch(answer);
  expect(readFileSync(store.persistedFilePath)).toEqual(before);
});

test('SET stores any text unchanged', () => {
  expect(store.SecureStorageAction('SET', 'plain text')).toBe('SUCCESS');
  expect(store.SecureStorageAction('READ', '')).toBe('plain text');
});

test.each([
  ['reading', () => store.SecureStorageAction('READ', ''), 'FILE NOT FOUND', null],
  ['updating', () => store.SecureStorageAction('UPDATE', '{"k":1}'), 'SUCCESS', { k: 1 }],
])('a copy of a file that can’t be decrypted is kept when %s', (_, act, answer, model) => {
  writeFileSync(store.persistedFilePath, 'written by somebody else');
  expect(act()).toBe(answer);
  expect(store.getModel()).toEqual(model);
  expect(keptCopies()).toHaveLength(1);
});

test('while encryption isn’t available, a file is neither overwritten nor treated as damaged', () => {
  store.setModel({ everybody: 'data' });
  const available = vi.spyOn(shell().encryption, 'isAvailable').mockReturnValue(false);
  expect(store.SecureStorageAction('READ', '')).toBe('The encryption is not available');
  expect(store.SecureStorageAction('SET', '{}')).toBe('The encryption is not available');
  available.mockRestore();
  expect(store.getModel()).toEqual({ everybody: 'data' });
  expect(keptCopies()).toEqual([]);
});

test('a copy of text that isn’t a JSON object is kept when an update replaces it', () => {
  store.setValue('a plain text');
  expect(store.updateModel({ k: 1 })).toBe('SUCCESS');
  expect(store.getModel()).toEqual({ k: 1 });
  expect(keptCopies()).toHaveLength(1);
});

test('a file that can’t be read isn’t overwritten', () => {
  store.setModel({ everybody: 'data' });
  const file = store.persistedFilePath;
  const bytes = readFileSync(file);
  // Reading a folder fails even for root.
  rmSync(file);
  mkdirSync(file);
  for (const write of [() => store.updateModel({ k: 1 }), () => store.setModel({}), () => store.setValue('x')]) {
    expect(write()).toContain('EISDIR');
  }
  expect(store.getModel()).toBeNull();
  rmSync(file, { recursive: true });
  writeFileSync(file, bytes);
  // This write still fails: it was prepared without knowing what the file contains.
  expect(store.setModel({ mine: 'alone' })).toContain('EISDIR');
  expect(store.updateModel({ k: 1 })).toBe('SUCCESS');
  expect(store.getModel()).toEqual({ everybody: 'data', k: 1 });
});

test('data that can’t be saved is kept in memory, and saved as soon as the disk has space', () => {
  vi.useFakeTimers();
  store.setModel({ old: true });
  const before = readFileSync(store.persistedFilePath);
  const encrypt = vi.spyOn(shell().encryption, 'encrypt').mockImplementation(() => {
    throw new Error('no room');
  });
  expect(store.updateModel({ names: ['Ada'] })).toBe('no room');
  expect(store.updateModel({ more: 1 })).toBe('no room');
  expect(store.getModel()).toEqual({ old: true, names: ['Ada'], more: 1 });
  vi.advanceTimersByTime(10_000);
  expect(readFileSync(store.persistedFilePath)).toEqual(before);

  encrypt.mockRestore();
  vi.advanceTimersByTime(5000);
  expect(readFileSync(store.persistedFilePath)).not.toEqual(before);
  expect(store.getModel()).toEqual({ old: true, names: ['Ada'], more: 1 });
  expect(vi.getTimerCount()).toBe(0);
  vi.useRealTimers();
});

test('deleted data isn’t saved again', () => {
  vi.spyOn(shell().encryption, 'encrypt').mockImplementationOnce(() => {
    throw new Error('no room');
  });
  store.setModel({ token: 'secret' });
  store.delete();
  saveUnsavedData();
  expect(store.getModel()).toBeNull();
});

test('pages can use only the storage modules that are meant for them', () => {
  expect(answerStorageRequest('MENU LAYOUT', 'SET', '{}')).toBe('SUCCESS');
  expect(MenuLayoutStorage.getInstance().getModel()).toEqual({});
  SignInStorage.getInstance().setModel({ id_token: 'secret' });
  expect(() => answerStorageRequest('SIGN IN', 'READ', '')).toThrow('No page may use the storage module: SIGN IN');
  expect(() => answerStorageRequest('FOO', 'READ', '')).toThrow('Unknown storage module: FOO');
  expect(() => answerStorageRequest('constructor', 'READ', '')).toThrow('Unknown storage module: constructor');
  expect(() => answerStorageRequest('MENU LAYOUT', 'COPY', '')).toThrow('Unknown storage action: COPY');
});
