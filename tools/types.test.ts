import { expect, test } from 'vitest';
import { withoutEchoes } from './types.mjs';

const outside = (file: string, imported: string) =>
  `${file}(1,25): error TS6059: File '/tessaro/${imported}' is not under 'rootDir' '/tessaro/pages'. 'rootDir' is expected to contain all source files.
  The file is in the program because:
    Imported via '#main' from file '/tessaro/${file}'
${file}(1,25): error TS6307: File '/tessaro/${imported}' is not listed within the file list of project '/tessaro/pages/tsconfig.json'. Projects must list all files or use an 'include' pattern.
`;
const mistake = `pages/launcher/bar.ts(2,7): error TS2322: Type 'number' is not assignable to type 'string'.\n`;

test('an import across a wall is told where it stands, not for each file behind the wall', () => {
  const crossing = outside('pages/launcher/bar.ts', 'main/index.ts');
  const echoes = outside('main/index.ts', 'main/log/index.ts');
  expect(withoutEchoes(echoes + crossing + mistake, '/tessaro/')).toBe(crossing + mistake);
  expect(withoutEchoes(echoes, '/tessaro/')).toBe(echoes);
  expect(withoutEchoes('', '/tessaro/')).toBe('');
});
