import { existsSync, mkdirSync, mkdtempSync, readdirSync, readFileSync, writeFileSync } from 'node:fs';
import { tmpdir } from 'node:os';
import { dirname, join } from 'node:path';
import { expect, test, vi } from 'vitest';
import { replaceContents } from './replace-contents.ts';

const folder = mkdtempSync(join(tmpdir(), 'tessaro-exchange-'));
const installed = join(folder, 'installed');
const watch = vi.hoisted(() => ({ move: () => {} }));

vi.mock('node:fs', async (original) => {
  const fs = await original<typeof import('node:fs')>();
  const renameSync: typeof fs.renameSync = (from, to) => {
    watch.move();
    fs.renameSync(from, to);
    watch.move();
  };
  const linkSync = () => {
    throw new Error('A memory stick knows no hard links');
  };
  return { ...fs, renameSync, linkSync };
});

function write(name: string, files: Record<string, string>): string {
  for (const [path, text] of Object.entries(files)) {
    mkdirSync(dirname(join(folder, name, path)), { recursive: true });
    writeFileSync(join(folder, name, path), text);
  }
  return join(folder, name);
}

test('an exchange that is cut off anywhere leaves a program that starts, and is due again', () => {
  write('installed', { 'package.json': '1', 'main/index.js': 'chunk-a.js', 'main/chunk-a.js': '', 'gone.js': '' });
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
    'main',
    join('main', 'chunk-b.js'),
    join('main', 'index.js'),
    'package.json',
  ]);
});
