import { expect, test } from 'vitest';
import { typeOf } from './file-type.ts';

const bytes = (text: string) => Uint8Array.from(text, (char) => char.charCodeAt(0));
const utf8 = (text: string) => new TextEncoder().encode(text);

test.each([
  ['a JPEG photo', bytes('\xff\xd8\xff\xe0\0\x10JFIF'), 'image/jpeg'],
  ['a video from a phone', bytes('\0\0\0\x18ftypmp42'), 'video/mp4'],
  ['audio in an MP4 container', bytes('\0\0\0\x18ftypM4A '), 'audio/mp4'],
  ['an MP3 file without a tag', bytes('\xff\xfb\x90\x64'), 'audio/mpeg'],
  ['a video from a camera', bytes(`1234G${'a'.repeat(187)}`.repeat(4)), 'video/mp2t'],
  ['a PDF file with other text at the start', bytes('\0\0 scanned \r\n%PDF-1.7'), 'application/pdf'],
  ['an SVG drawing after a comment', utf8('\ufeff<?xml version="1.0"?>\n<!-- ü --><svg xmlns="x">'), 'image/svg+xml'],
  ['an SVG drawing with a document type', utf8('<!DOCTYPE svg [<!ENTITY a "b">]><svg>'), 'image/svg+xml'],
  ['an HTML page with a drawing', utf8('<html><svg></svg></html>'), 'text/plain'],
  ['a lesson of another program', utf8('<?xml version="1.0"?><lesson/>'), 'application/xml'],
  ['a text in UTF-8', utf8('مرحبا 👋\r\n'), 'text/plain'],
  ['a text in UTF-16', bytes('\xff\xfeh\0i\0'), 'text/plain'],
  ['rich text', bytes('{\\rtf1\\ansi}'), 'text/rtf'],
  ['a program, which isn’t supported', bytes('MZ\x90\0\x03\0'), ''],
  ['an empty file', new Uint8Array(), ''],
])('the type of a file is detected from its content: %s', (_, file, type) => expect(typeOf(file)).toBe(type));
