export type CodeRange = readonly [from: number, to: number];

/** Parses a CSS `unicode-range`, such as "U+0000-00FF, U+0131". */
export function parseUnicodeRange(unicodeRange: string): CodeRange[] {
  return unicodeRange.split(',').map((range) => {
    const [from = '', to = from] = range.trim().replace(/^U\+/i, '').split('-');
    return [Number.parseInt(from, 16), Number.parseInt(to, 16)];
  });
}

export function hasCharacter(ranges: readonly CodeRange[], character: string): boolean {
  const code = character.codePointAt(0)!;
  return ranges.some(([from, to]) => from <= code && code <= to);
}
