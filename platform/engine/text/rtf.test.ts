/*
 * Tests the RTF reader and writer together, and the reader alone. Texts that are written and read
 * again must come back equal, including styles, alignment and direction. A handwritten sample and
 * several damaged ones then check what `readRtf` makes of input that `writeRtf` wouldn't produce.
 */
import { expect, test } from 'vitest';
import { TextAlignment } from '../vocabulary.ts';
import { isRichText } from './check.ts';
import { isRightToLeft } from './direction.ts';
import { defaultTextLook, type RichText, type TextLook, toPlainText, toRichText } from './rich-text.ts';
import { readRtf } from './rtf-reader.ts';
import { writeRtf } from './rtf-writer.ts';

function look(changes: Partial<TextLook>): TextLook {
  return { ...defaultTextLook, ...changes };
}

/**
 * Covers escaped characters, an odd size, a transparent color, an emoji of two code units and an
 * empty paragraph with a style. "Roots" has no right-to-left letter, so its direction survives
 * only if it is stored.
 */
const mixed: RichText = {
  paragraphs: [
    {
      alignment: TextAlignment.Center,
      runs: [
        { text: 'Plants {drink}\\\t', look: look({ isBold: true, size: 31 }) },
        { text: 'ماء', look: look({ font: 'NotoSansArabic', color: '#eb5f61' }) },
        { text: '²🌱', look: look({ isSuperscript: true, color: '#eb5f6180' }) },
      ],
    },
    { runs: [{ text: '', look: look({ isItalics: true, isUnderline: true }) }] },
    { alignment: TextAlignment.Left, runs: [{ text: 'الجذور', look: look({ isStrikethrough: true }) }] },
    { prefersRightToLeft: true, runs: [{ text: 'PDF الجذور', look: look({}) }] },
    { prefersRightToLeft: true, runs: [{ text: 'Roots', look: look({}) }] },
  ],
};

// For "one\n" the writer adds a second `\par`. The first ends "one", the second ends the empty
// paragraph, and the reader adds no third one.
test.each([
  ['formats, languages and special characters', mixed],
  ['no text', toRichText('', look({ isBold: true }))],
  ['an empty last paragraph', toRichText('one\n')],
  ['two empty last paragraphs', toRichText('one\n\n')],
])('a text saved as RTF is the same when read again: %s', (_, text) => {
  // Makes sure that the sample itself is valid before it is compared.
  expect(isRichText(text)).toBe(true);
  expect(readRtf(writeRtf(text))).toEqual(text);
});

test('RTF from another program keeps its text and formats, without pictures and hidden parts', () => {
  const rtf = String.raw`{\rtf1\ansi\ansicpg1252\deff0{\fonttbl{\f0\fswiss\fcharset0 Arial;}{\f1\fnil\fcharset178 {\*\falt X}Amiri;}}
{\colortbl;\red255\green0\blue0;}{\stylesheet{\s0 Normal;}}{\*\generator Writer;}{\info{\author A}}
\pard\plain\f0\fs28 Caf\'e9 {\b bold} {\cf1 red}{\v hidden}{\pict\wmetafile8 0100}\par
{\field{\*\fldinst HYPERLINK "https://example.org"}{\fldrslt link}} \u8212\'97 \f1\'e3\'c7\'c1\par
\pard\rtlpar PDF \'e3\'c7\'c1\par
\pard\qr{\constructor end}\par}`;
  const read = readRtf(rtf)!;
  // The dash appears once, although the sample has it as Unicode and as a fallback byte. The
  // Arabic bytes are decoded with the character set of font 1.
  expect(toPlainText(read)).toBe('Café bold red\nlink — ماء\nPDF ماء\nend');
  // The space between "bold" and "red" is a run of its own, since both styles end with their
  // groups.
  expect(read.paragraphs[0]!.runs.map(({ look }) => [look.font, look.size, look.isBold, look.color])).toEqual([
    ['Arial', 28, false, '#000000'],
    ['Arial', 28, true, '#000000'],
    ['Arial', 28, false, '#000000'],
    ['Arial', 28, false, '#ff0000'],
  ]);
  // The last paragraph is false again because `\pard` clears the direction.
  expect(read.paragraphs.map(isRightToLeft)).toEqual([false, false, true, false]);
  expect(read.paragraphs[3]!.alignment).toBe(TextAlignment.Right);
  expect(isRichText(read)).toBe(true);
});

test.each([
  ['an empty text', '', undefined],
  ['plain text', 'plain', undefined],
  ['no content', String.raw`{\rtf1`, ''],
  ['an incomplete character code', String.raw`{\rtf1 cut off \'e`, 'cut off e'],
  ['too many closing braces', String.raw`{\rtf1 a}}}{b`, 'a'],
  ['thousands of unclosed groups', '{\\rtf1'.padEnd(5_000, '{'), undefined],
  ['binary data beyond the end', String.raw`{\rtf1\bin99999 a`, ''],
])('damaged RTF is read as far as possible: %s', (_, rtf, text) => {
  const read = readRtf(rtf);
  // Undefined stays undefined, which tells rejected input from a text that is read but empty.
  expect(read && toPlainText(read)).toBe(text);
});
