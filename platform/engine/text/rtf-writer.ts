import { hexToColor } from '../color.ts';
import { TextAlignment } from '../vocabulary.ts';
import { isRightToLeft } from './direction.ts';
import { lengthOfParagraph, type Paragraph, type RichText, type TextLook } from './rich-text.ts';

/** Writes formatted text as RTF for other programs. `readRtf` returns exactly the same text. */
export function writeRtf({ paragraphs }: RichText): string {
  const looks = paragraphs.flatMap(({ runs }) => runs.map(({ look }) => look));
  const fonts = [...new Set(looks.map(({ font }) => font))];
  const colors = [...new Set(looks.map(({ color }) => color.slice(0, 7)))];
  const body = paragraphs.map((paragraph) => writeParagraph(paragraph, fonts, colors)).join('\\par\n');
  // Readers ignore a line break at the very end, so an empty last paragraph needs another one.
  const end = lengthOfParagraph(paragraphs.at(-1)!) === 0 ? '\\par' : '';
  return [
    '{\\rtf1\\ansi\\ansicpg1252\\uc1\\deff0',
    `{\\fonttbl${fonts.map((font, index) => `{\\f${index}\\fnil ${escapeText(font)};}`).join('')}}`,
    `{\\colortbl;${colors.map(writeColor).join('')}}`,
    `${body}${end}}`,
  ].join('\n');
}

const alignments: Readonly<Record<TextAlignment, string>> = {
  [TextAlignment.Left]: '\\ql',
  [TextAlignment.Center]: '\\qc',
  [TextAlignment.Right]: '\\qr',
  [TextAlignment.Justified]: '\\qj',
};

const styles: readonly (readonly [keyof TextLook, string])[] = [
  ['isBold', '\\b'],
  ['isItalics', '\\i'],
  ['isUnderline', '\\ul'],
  ['isStrikethrough', '\\strike'],
  ['isSuperscript', '\\super'],
  ['isSubscript', '\\sub'],
];

function writeParagraph(paragraph: Paragraph, fonts: readonly string[], colors: readonly string[]): string {
  const { alignment, prefersRightToLeft, runs } = paragraph;
  // Other programs know the first word only. The second one tells `readRtf` whether the direction is stored.
  const direction = `${isRightToLeft(paragraph) ? '\\rtlpar' : ''}\\rtlpreferred${prefersRightToLeft ? 1 : 0}`;
  const written = runs.map(({ text, look }) => {
    const font = `\\plain\\f${fonts.indexOf(look.font)}\\fs${look.size}`;
    const { alpha } = hexToColor(look.color);
    const color = `\\cf${colors.indexOf(look.color.slice(0, 7)) + 1}${alpha === 255 ? '' : `\\cfalpha${alpha}`}`;
    const style = styles.map(([name, word]) => (look[name] ? word : '')).join('');
    return `${font}${color}${style} ${escapeText(text)}`;
  });
  return `\\pard${direction}${alignment === undefined ? '' : alignments[alignment]}${written.join('')}`;
}

function writeColor(color: string): string {
  const { red, green, blue } = hexToColor(color);
  return `\\red${red}\\green${green}\\blue${blue};`;
}

/**
 * Escapes text. Each non-ASCII code unit becomes a signed 16-bit number, followed by a question mark for readers
 * without Unicode.
 */
function escapeText(text: string): string {
  return text
    .replace(/[\\{}]/g, '\\$&')
    .replaceAll('\t', '\\tab ')
    .replace(/[^\x20-\x7e]/g, (unit) => `\\u${(unit.charCodeAt(0) << 16) >> 16}?`);
}
