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
  ['UTF-8 with a byte order mark', bytes([0xef, 0xbb, 0xbf], 'Zoë'), ['Zoë']],
  ['the Windows code page', bytes('Zo', [0xeb], '\nJos', [0xe9]), ['Zoë', 'José']],
  ['UTF-16', bytes(utf16('Zoë\nŁukasz')), ['Zoë', 'Łukasz']],
  ['an empty file', bytes(''), []],
])('an imported file is read: %s', async (_, file, entries) => expect(await entriesOf(file)).toEqual(entries));

test.each([
  ['ar', [0xc3, 0xcd, 0xe3, 0xcf], 'أحمد'],
  ['ru', [0xc8, 0xe2, 0xe0, 0xed], 'Иван'],
  ['pl', [0xa3, 0x75, 0x6b, 0x61, 0x73, 0x7a], 'Łukasz'],
  ['el-GR', [0xcd, 0xdf, 0xea, 0xef, 0xf2], 'Νίκος'],
  ['tr', [0x41, 0x79, 0xfe, 0x65], 'Ayşe'],
  ['th', [0xca, 0xc1, 0xaa, 0xd2, 0xc2], 'สมชาย'],
  ['ja', [0x89, 0xd4, 0x8e, 0x71], '花子'],
  ['de', [0x4a, 0xf6, 0x72, 0x67], 'Jörg'],
])('a class list is read in UTF-8 and in the Windows code page for "%s"', async (language, code, name) => {
  expect(await entriesOf(bytes(code), language)).toEqual([name]);
  expect(await entriesOf(bytes(name), language)).toEqual([name]);
});
