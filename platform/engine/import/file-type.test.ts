import { expect, test } from 'vitest';
import { typeOf } from './file-type.ts';

const bytes = (text: string) => Uint8Array.from(text, (char) => char.charCodeAt(0));
const utf8 = (text: string) => new TextEncoder().encode(text);

test.each([
  ['a photo', bytes('\xff\xd8\xff\xe0\0\x10JFIF'), 'image/jpeg'],
  ['a film of a phone', bytes('\0\0\0\x18ftypmp42'), 'video/mp4'],
  ['a sound in the same wrapping', bytes('\0\0\0\x18ftypM4A '), 'audio/mp4'],
  ['a sound without a tag', bytes('\xff\xfb\x90\x64'), 'audio/mpeg'],
  ['a film of a camera', bytes(`1234G${'a'.repeat(187)}`.repeat(4)), 'video/mp2t'],
  ['a document behind a greeting', bytes('\0\0 scanned \r\n%PDF-1.7'), 'application/pdf'],
  ['a drawing behind a comment', utf8('\ufeff<?xml version="1.0"?>\n<!-- ü --><svg xmlns="x">'), 'image/svg+xml'],
  ['a drawing with a document type', utf8('<!DOCTYPE svg [<!ENTITY a "b">]><svg>'), 'image/svg+xml'],
  ['a page that shows a drawing', utf8('<html><svg></svg></html>'), 'text/plain'],
  ['a lesson of another program', utf8('<?xml version="1.0"?><lesson/>'), 'application/xml'],
  ['a letter', utf8('مرحبا 👋\r\n'), 'text/plain'],
  ['a letter of an old editor', bytes('\xff\xfeh\0i\0'), 'text/plain'],
  ['rich text', bytes('{\\rtf1\\ansi}'), 'text/rtf'],
  ['a program', bytes('MZ\x90\0\x03\0'), ''],
  ['nothing', new Uint8Array(), ''],
])('%s is known by its bytes', (_, file, type) => expect(typeOf(file)).toBe(type));
