import { mkdirSync, mkdtempSync, rmSync, writeFileSync } from 'node:fs';
import { tmpdir } from 'node:os';
import { dirname, join } from 'node:path';
import { expect, onTestFinished, test } from 'vitest';
import { findForgottenFolders, withoutEchoes } from './types.mjs';

const outside = (file: string, imported: string) =>
  `${file}(1,25): error TS6059: File '/tessaro/${imported}' is not under 'rootDir' '/tessaro/pages'. 'rootDir' is expected to contain all source files.
  The file is in the program because:
    Imported via '#main' from file '/tessaro/${file}'
${file}(1,25): error TS6307: File '/tessaro/${imported}' is not listed within the file list of project '/tessaro/pages/tsconfig.json'. Projects must list all files or use an 'include' pattern.
`;
const mistake = `pages/launcher/bar.ts(2,7): error TS2322: Type 'number' is not assignable to type 'string'.\n`;

test('an import that isn’t allowed is reported once, not again for each file behind it', () => {
  const crossing = outside('pages/launcher/bar.ts', 'main/index.ts');
  const echoes = outside('main/index.ts', 'main/log/index.ts');
  expect(withoutEchoes(echoes + crossing + mistake, '/tessaro/')).toBe(crossing + mistake);
  expect(withoutEchoes(echoes, '/tessaro/')).toBe(echoes);
  expect(withoutEchoes('', '/tessaro/')).toBe('');
});

test('a folder that the type check would skip is reported', () => {
  const root = mkdtempSync(join(tmpdir(), 'tessaro-types-'));
  onTestFinished(() => rmSync(root, { recursive: true, force: true }));
  const files = {
    'tsconfig.json': '{ "references": [{ "path": "./widgets/dice" }] }',
    'vite.config.ts': '',
    'widgets/manifests.test.ts': '',
    'widgets/dice/tsconfig.json': '{}',
    'widgets/dice/scene/die.ts': '',
    'widgets/dial/tsconfig.json': '{}',
    'widgets/drum/main.tsx': '',
    'build/dev/main.ts': '',
  };
  for (const [path, text] of Object.entries(files)) {
    mkdirSync(join(root, dirname(path)), { recursive: true });
    writeFileSync(join(root, path), text);
  }
  expect(findForgottenFolders(root)).toEqual([
    expect.stringContaining('{ "path": "./widgets/dial" }'),
    expect.stringContaining('widgets/drum needs a tsconfig.json'),
  ]);
});
