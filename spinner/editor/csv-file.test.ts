import { expect, test } from 'vitest';
import { entriesOf } from './csv-file.ts';

const bytes = (...parts: (string | number[])[]) =>
  new Blob(parts.map((part) => (typeof part === 'string' ? part : new Uint8Array(part))));
const utf16 = (text: string) => [
  0xff,
  0xfe,
  ...[...text].flatMap((letter) => [letter.charCodeAt(0) & 255, letter.charCodeAt(0) >> 8]),
];

test.each<[string, Blob, string[]]>([
  ['rows and columns, trimmed, without empty cells', bytes('Ada, Ben ,,\n\n  \nChloé\n'), ['Ada', 'Ben', 'Chloé']],
  ['a comma in quotes', bytes('"Paris, France"\r\n"Rome, Italy"'), ['Paris, France', 'Rome, Italy']],
  [
    'a quote that is never closed',
    bytes('"Ada\nBen\n"Paris, France"\nChloé'),
    ['"Ada', 'Ben', 'Paris, France', 'Chloé'],
  ],
  ['a quoted nickname', bytes('"Max" Müller, Ben\nChloé'), ['"Max" Müller', 'Ben', 'Chloé']],
  ['a line break in quotes', bytes('"Ada\nLovelace",Ben\nChloé'), ['Ada\nLovelace', 'Ben', 'Chloé']],
  ['semicolons, as some spreadsheets write', bytes('Ada;Ben\nChloé;David'), ['Ada', 'Ben', 'Chloé', 'David']],
  ['UTF-8 with a mark', bytes([0xef, 0xbb, 0xbf], 'Zoë'), ['Zoë']],
  ['the code page of Windows', bytes('Zo', [0xeb], '\nJos', [0xe9]), ['Zoë', 'José']],
  ['UTF-16', bytes(utf16('Zoë\nŁukasz')), ['Zoë', 'Łukasz']],
  ['an empty file', bytes(''), []],
])('%s', async (_, file, entries) => expect(await entriesOf(file)).toEqual(entries));
