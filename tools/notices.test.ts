import { mkdirSync, mkdtempSync, readFileSync, rmSync, writeFileSync } from 'node:fs';
import { tmpdir } from 'node:os';
import { dirname, join } from 'node:path';
import { afterEach, beforeEach, expect, test } from 'vitest';
import { writeNotices } from './notices.mjs';

let project: string;
beforeEach(() => {
  project = mkdtempSync(join(tmpdir(), 'tessaro-notices-'));
  add('@mdi/svg', { license: 'Apache-2.0' });
});
afterEach(() => rmSync(project, { recursive: true, force: true }));

test('the notices have each package’s own licence texts, or else the standard text of its licence', () => {
  add('bare', { license: 'MIT', author: { name: 'Ada' } });
  add('mixed', { license: '(MIT AND Zlib)' }, { 'LICENSE.md': 'Permission is hereby granted,\nfree of charge' });
  add(
    'parts',
    { license: 'ISC' },
    { LICENSE: 'Permission to use, copy, modify, and/or distribute', 'wasm/LICENSE_JPEG': 'JPEG' },
  );
  const { notices, complaints } = write('bare/dist', 'mixed', 'parts/wasm');
  expect(complaints).toEqual([]);
  expect(notices('bare')).toMatch(/Copyright \(c\) Ada\s+MIT License\s+Permission is hereby granted/);
  expect(notices('mixed')).toMatch(/Permission is hereby granted,\nfree of charge\s+zlib License/);
  expect(notices('parts')).toMatch(/and\/or distribute\s+JPEG/);
  expect(notices('@mdi/svg')).toContain('TERMS AND CONDITIONS');
});

test.each([
  ['unknown', { license: 'Secret-1.0' }, { LICENSE: 'Tell nobody' }],
  ['missing', {}, {}],
  ['a choice between two', { license: 'MIT OR GPL-3.0' }, {}],
  ['known, but without a text', { license: 'MPL-2.0' }, {}],
])('the build reports a package whose licence is %s', (_, manifest, files) => {
  add('strange', manifest, files);
  expect(write('strange').complaints).toEqual([expect.stringMatching(/^strange 1\.0\.0 ships without/)]);
});

function add(name: string, manifest: object, files: Record<string, string> = {}): void {
  const texts = { 'package.json': JSON.stringify({ name, version: '1.0.0', ...manifest }), ...files };
  for (const [path, text] of Object.entries(texts)) {
    const file = join(project, 'node_modules', name, path);
    mkdirSync(dirname(file), { recursive: true });
    writeFileSync(file, text);
  }
}

function write(...folders: string[]) {
  const complaints: string[] = [];
  for (const folder of folders) mkdirSync(join(project, 'node_modules', folder), { recursive: true });
  const sources = folders.map((folder) => `node_modules/${folder}`);
  writeNotices({ project, folder: project, sources, complain: (problem) => complaints.push(problem) });
  const parts = readFileSync(join(project, 'THIRD-PARTY-NOTICES.txt'), 'utf8').split('='.repeat(80));
  return { complaints, notices: (name: string) => parts.find((part) => part.includes(`\n${name} 1.0.0`)) };
}
