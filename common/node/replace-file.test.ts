import { mkdirSync, mkdtempSync, readdirSync, readFileSync, statSync, writeFileSync } from 'node:fs';
import { tmpdir } from 'node:os';
import { join } from 'node:path';
import { afterEach, expect, test, vi } from 'vitest';
import { createFile, removeUnfinishedFiles, replaceFile } from '#common/node';

const scanner = vi.hoisted(() => ({ holdsUntil: 0 }));
const drive = vi.hoisted(() => ({ hasLinks: true }));

vi.mock('node:fs', async (original) => {
  const fs = await original<typeof import('node:fs')>();
  const renameSync: typeof fs.renameSync = (from, to) => {
    if (performance.now() < scanner.holdsUntil) throw Object.assign(new Error('held'), { code: 'EPERM' });
    fs.renameSync(from, to);
  };
  const linkSync: typeof fs.linkSync = (from, to) => {
    if (!drive.hasLinks) throw Object.assign(new Error('no links'), { code: 'EPERM' });
    fs.linkSync(from, to);
  };
  return { ...fs, renameSync, linkSync };
});

const here = process.platform;
afterEach(() => {
  scanner.holdsUntil = 0;
  drive.hasLinks = true;
  Object.defineProperty(process, 'platform', { value: here });
});

test('replacing a locked file on Windows is retried for a short time, and then fails', () => {
  const path = join(mkdtempSync(join(tmpdir(), 'tessaro-file-')), 'record');
  replaceFile(path, 'old');
  Object.defineProperty(process, 'platform', { value: 'win32' });
  scanner.holdsUntil = performance.now() + 15;
  replaceFile(path, 'new');
  expect(readFileSync(path, 'utf8')).toBe('new');
  scanner.holdsUntil = Number.POSITIVE_INFINITY;
  const begin = performance.now();
  expect(() => replaceFile(path, 'newer')).toThrow('held');
  expect(performance.now() - begin).toBeLessThan(2000);
  expect(readFileSync(path, 'utf8')).toBe('new');
});

test.each([true, false])(
  'a replaced file is complete and private, and no temporary file remains (hard links: %s)',
  (hasLinks) => {
    drive.hasLinks = hasLinks;

    const folder = mkdtempSync(join(tmpdir(), 'tessaro-file-'));
    const path = join(folder, 'record');
    replaceFile(path, 'old');
    replaceFile(path, new Uint8Array([110, 101, 119]));
    expect(readFileSync(path, 'utf8')).toBe('new');
    if (process.platform !== 'win32') expect(statSync(path).mode & 0o777).toBe(0o600);
    expect(createFile(path, 'newer')).toBe(false);
    expect(createFile(join(folder, 'other'), 'first')).toBe(true);
    expect(readFileSync(path, 'utf8')).toBe('new');
    expect(readdirSync(folder).sort()).toEqual(['other', 'record']);
  },
);

test('a failed write throws and leaves no file, and unfinished files of a crash can be removed', () => {
  const folder = mkdtempSync(join(tmpdir(), 'tessaro-file-'));
  mkdirSync(join(folder, 'taken', 'inside'), { recursive: true });
  expect(() => replaceFile(join(folder, 'taken'), 'text')).toThrow();
  writeFileSync(join(folder, 'record.4711.new'), 'half');
  writeFileSync(join(folder, 'notes.new'), 'kept');
  removeUnfinishedFiles(folder);
  expect(readdirSync(folder).sort()).toEqual(['notes.new', 'taken']);
});
