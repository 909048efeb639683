import {
  existsSync,
  mkdirSync,
  mkdtempSync,
  readdirSync,
  readFileSync,
  rmSync,
  statSync,
  writeFileSync,
} from 'node:fs';
import { tmpdir } from 'node:os';
import { dirname, join, relative } from 'node:path';
import { afterEach, beforeEach, describe, expect, test, vi } from 'vitest';
import { replaceContents } from './replace-contents.ts';

const folder = mkdtempSync(join(tmpdir(), 'tessaro-exchange-'));
const installed = join(folder, 'installed');
const watch = vi.hoisted(() => ({ move: (_to: string): unknown => undefined, sync: (_path: string) => {} }));

vi.mock('node:fs', async (original) => {
  const fs = await original<typeof import('node:fs')>();
  const renameSync: typeof fs.renameSync = (from, to) => {
    watch.move(String(to));
    fs.renameSync(from, to);
    watch.move(String(to));
  };
  const opened = new Map<number, string>();
  const openSync: typeof fs.openSync = (path, ...rest) => {
    const file = fs.openSync(path, ...rest);
    opened.set(file, String(path));
    return file;
  };
  const fsyncSync: typeof fs.fsyncSync = (file) => {
    fs.fsyncSync(file);
    watch.sync(opened.get(file)!);
  };
  const linkSync = () => {
    throw new Error('A memory stick knows no hard links');
  };
  return { ...fs, renameSync, linkSync, openSync, fsyncSync };
});

beforeEach(() => {
  rmSync(installed, { recursive: true, force: true });
  Object.assign(watch, { move: () => {}, sync: () => {} });
});

function write(name: string, files: Record<string, string>): string {
  for (const [path, text] of Object.entries(files)) {
    mkdirSync(dirname(join(folder, name, path)), { recursive: true });
    writeFileSync(join(folder, name, path), text);
  }
  return join(folder, name);
}

test('an update that is interrupted at any point leaves a program that starts and can be updated again', () => {
  write('installed', { 'package.json': '1', 'main/index.js': 'chunk-a.js', 'main/chunk-a.js': '' });
  // A school's settings and its teachers' lists may lie beside the program.
  write('installed', { 'settings.json': '{}', 'data/lists.json': '[]' });
  const next = write('next', { 'package.json': '2', 'main/index.js': 'chunk-b.js', 'main/chunk-b.js': '' });
  const seen = new Set<string>();
  watch.move = () => {
    const chunk = readFileSync(join(installed, 'main/index.js'), 'utf8');
    expect(existsSync(join(installed, 'main', chunk))).toBe(true);
    seen.add(`${readFileSync(join(installed, 'package.json'), 'utf8')} with ${chunk}`);
  };
  replaceContents(installed, next, join(folder, 'old'));
  expect([...seen]).toEqual(['1 with chunk-a.js', '1 with chunk-b.js', '2 with chunk-b.js']);
  expect(readdirSync(installed, { recursive: true }).toSorted()).toEqual([
    'data',
    join('data', 'lists.json'),
    'main',
    join('main', 'chunk-b.js'),
    join('main', 'index.js'),
    'package.json',
    'settings.json',
  ]);
});

test.skipIf(process.platform === 'win32')('the imports of a script are on the disk before it is replaced', () => {
  write('installed', { 'package.json': '1', 'main/index.js': 'chunk-a.js', 'main/chunk-a.js': '' });
  const next = write('next', {
    'package.json': '2',
    'main/index.js': 'parts/chunk-b.js',
    'main/parts/chunk-b.js': 'b',
  });
  /** What is certain to survive a power cut: the names that a folder had when it was last synced. */
  const disk = new Map<string, readonly string[]>();
  const contents = (path: string) => readdirSync(path).map((name) => `${name} ${statSync(join(path, name)).ino}`);
  const isOnDisk = (path: string) => expect(disk.get(path)?.toSorted()).toEqual(contents(path).toSorted());
  watch.sync = (path) => disk.set(path, contents(path));
  const moved: string[] = [];
  watch.move = (to) => {
    const path = relative(installed, to);
    if (moved.includes(path)) return;
    moved.push(path);
    if (path === join('main', 'index.js')) isOnDisk(join(installed, 'main/parts'));
    if (path !== join('main', 'parts', 'chunk-b.js')) isOnDisk(join(installed, 'main'));
  };
  replaceContents(installed, next, join(folder, 'old'));
  expect(moved.at(-1)).toBe('package.json');
  expect(disk.get(installed)).toEqual(contents(installed));
});

describe('files that a virus scanner locks on Windows', () => {
  const here = process.platform;
  const refuse = () => {
    throw Object.assign(new Error('operation not permitted'), { code: 'EPERM' });
  };
  beforeEach(() => void Object.defineProperty(process, 'platform', { value: 'win32' }));
  afterEach(() => {
    Object.defineProperty(process, 'platform', { value: here });
    vi.restoreAllMocks();
  });
  const contents = () =>
    Object.fromEntries(readdirSync(installed).map((name) => [name, readFileSync(join(installed, name), 'utf8')]));

  test('delay the update if they are soon unlocked', () => {
    write('installed', { 'package.json': '1', 'index.js': '1' });
    const next = write('next', { 'package.json': '2', 'index.js': '2' });
    const free = performance.now() + 50;
    watch.move = () => performance.now() < free && refuse();
    replaceContents(installed, next, join(folder, 'old'));
    expect(contents()).toEqual({ 'package.json': '2', 'index.js': '2' });
  });

  test('cancel the update if they stay locked, and the other files are restored', () => {
    const log = vi.spyOn(console, 'error').mockImplementation(() => {});
    write('installed', { 'package.json': '1', 'a.js': '1', 'b.js': '1', 'c.js': '1' });
    const next = write('next', { 'package.json': '2', 'a.js': '2', 'b.js': '2', 'c.js': '2', 'needed-by-b.js': '2' });
    let isHeld = false;
    watch.move = (to) => {
      isHeld ||= to === join(installed, 'c.js');
      if (isHeld && !to.endsWith('a.js')) refuse();
    };
    expect(() => replaceContents(installed, next, join(folder, 'old'))).toThrow('not permitted');
    expect(contents()).toEqual({ 'package.json': '1', 'a.js': '1', 'b.js': '2', 'c.js': '1', 'needed-by-b.js': '2' });
    expect(log).toHaveBeenCalledOnce();
  });
});
