import { readFileSync } from 'node:fs';
import { join } from 'node:path';
import { expect, test } from 'vitest';

test.each([
  ['a package', 'react-dom', 'Permission is hereby granted'],
  ['a package that only a worker has', 'mediabunny', 'Mozilla Public License'],
  ['a package that only the main process has', 'tough-cookie', 'Redistributions in binary form'],
  ['a font', '@fontsource/lato', 'SIL OPEN FONT LICENSE'],
  ['the icons', '@mdi/svg', 'TERMS AND CONDITIONS'],
  ['the colour profiles that come with the PDF reader', 'pdfjs-dist', 'Marti Maria'],
])('the shipped build has the licence of %s', (_, name, text) => {
  const notices = readFileSync(join(import.meta.dirname, '../build/prod/THIRD-PARTY-NOTICES.txt'), 'utf8');
  expect(notices.split('='.repeat(80)).find((notice) => notice.includes(`\n${name} `))).toContain(text);
});
