/** Boundaries of characters and words in a text. */

const graphemes = new Intl.Segmenter(undefined, { granularity: 'grapheme' });
const words = new Intl.Segmenter(undefined, { granularity: 'word' });

export function endOfCharacter(text: string, offset: number): number {
  const found = graphemes.segment(text).containing(offset);
  return found ? found.index + found.segment.length : text.length;
}

/** Start of what Backspace deletes: only the last mark on a letter, but a whole symbol of several parts. */
export function startOfDeleted(text: string, offset: number): number {
  const start = graphemes.segment(text).containing(offset - 1)?.index ?? 0;
  const character = text.slice(start, offset);
  return /^\p{L}\p{M}+$/u.test(character) ? offset - [...character].at(-1)!.length : start;
}

/** The end of the word at an offset or after it. */
export function nextWord(text: string, offset: number): number {
  for (const { index, segment, isWordLike } of words.segment(text.slice(offset))) {
    if (isWordLike) return offset + index + segment.length;
  }
  return text.length;
}

/** The beginning of the word at an offset or before it. */
export function previousWord(text: string, offset: number): number {
  let start = 0;
  for (const { index, isWordLike } of words.segment(text.slice(0, offset))) if (isWordLike) start = index;
  return start;
}

/** The word, space or symbol that a double click selects. */
export function wordAt(text: string, offset: number): { from: number; to: number } {
  const found = words.segment(text).containing(Math.min(offset, text.length - 1));
  return found ? { from: found.index, to: found.index + found.segment.length } : { from: 0, to: 0 };
}
