import { expect, test } from 'vitest';
import { hasOnlyMutedSound } from './sound-formats.ts';

const box = (name: string, ...content: readonly string[]) => {
  const text = content.join('');
  const size = text.length + 8;
  return `\0\0${String.fromCharCode(size >> 8, size & 255)}${name}${text}`;
};
const track = (handler: string, format: string, ...entry: readonly string[]) =>
  box('trak', box('hdlr', '\0'.repeat(8), handler), box('stsd', '\0'.repeat(8), box(format, ...entry)));
const mp4 = (...tracks: readonly string[]) =>
  box('ftyp', 'isom') + box('mdat', 'stsd and ac-3') + box('moov', ...tracks);
const picture = track('vide', 'avc1');
/** Names the format by a number, as many converters do. */
const numbered = (number: string) => {
  return track(
    'soun',
    'mp4a',
    '\0'.repeat(28),
    box('esds', `\0\0\0\0\x03\x80\x80\x80\x1b\0\x02\0\x04\x80\x80\x80\x0d${number}`),
  );
};

test.each([
  ['AC-3 sound', mp4(picture, track('soun', 'ac-3')), true],
  ['AC-3 sound beside a playable track', mp4(picture, track('soun', 'ac-3'), track('soun', 'mp4a')), false],
  ['DTS sound named by a number', mp4(picture, numbered('\xa9')), true],
  ['AAC sound named by a number', mp4(picture, numbered('\x40')), false],
  ['a video without sound', mp4(picture), false],
  ['AAC sound', mp4(picture, track('soun', 'mp4a')), false],
  ['a Matroska file with DTS', '\x1aE\xdf\xa3 V_MPEG4/ISO/AVC A_DTS', true],
  ['a Matroska file with Vorbis sound', '\x1aE\xdf\xa3 V_VP8 A_VORBIS', false],
  ['an incomplete file', mp4(picture).slice(0, 30), false],
])('a video is silent only if the browser can play none of its sound: %s', (_, file, expected) => {
  const bytes = Uint8Array.from(file, (character) => character.charCodeAt(0));
  expect(hasOnlyMutedSound(bytes, () => false)).toBe(expected);
  expect(hasOnlyMutedSound(bytes, () => true)).toBe(false);
});
