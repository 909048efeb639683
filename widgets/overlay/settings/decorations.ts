/** The emoji to choose from. They are scattered over a plain colour. The label is the last part of the message id. */
export const decorationChoices = [
  { id: 'smile', glyph: '\u{1F642}', label: 'smile' },
  { id: 'star', glyph: '\u{2B50}', label: 'star' },
  { id: 'wand', glyph: '\u{1FA84}', label: 'wand' },
  { id: 'lightBulb', glyph: '\u{1F4A1}', label: 'lightBulb' },
  { id: 'celebration', glyph: '\u{1F389}', label: 'celebration' },
  { id: 'heart', glyph: '\u{2764}\u{FE0F}', label: 'heart' },
] as const;
export type DecorationChoice = (typeof decorationChoices)[number];
export type DecorationId = DecorationChoice['id'];

export const emojiFontStack = '"Apple Color Emoji", "Segoe UI Emoji", "Noto Color Emoji", "Android Emoji", sans-serif';

/** The decorations that this computer can draw. */
export function availableDecorations(test = glyphRenders): readonly DecorationChoice[] {
  return decorationChoices.filter(({ glyph }) => test(glyph));
}

/** Returns the choice, or null if this computer can't draw it. */
export function resolveDecoration(
  id: DecorationId | null,
  available: readonly DecorationChoice[],
): DecorationId | null {
  return available.some((choice) => choice.id === id) ? id : null;
}

/**
 * Whether the emoji can be drawn. Fonts draw all missing characters as the same box, so compare with a character that
 * doesn't exist.
 */
export function glyphRenders(glyph: string): boolean {
  const canvas = Object.assign(document.createElement('canvas'), { width: 32, height: 32 });
  const context = canvas.getContext('2d', { willReadFrequently: true });
  if (!context) return true;
  context.font = `24px ${emojiFontStack}`;
  context.textAlign = 'center';
  context.textBaseline = 'middle';
  const pixelsOf = (text: string) => {
    context.clearRect(0, 0, 32, 32);
    context.fillText(text, 16, 16);
    return context.getImageData(0, 0, 32, 32).data;
  };
  const drawn = pixelsOf(glyph);
  return ['\u{FFFF}', '\u{FFFE}'].every((none) => {
    const box = pixelsOf(none);
    return drawn.some((value, index) => value !== box[index]);
  });
}

/** An image with scattered emoji, which is repeated to fill the overlay. `overlay` is only for the error message. */
export function decorationTile(id: string, overlay: string): string {
  const choice = decorationChoices.find((each) => each.id === id);
  if (!choice) throw new TypeError(`Unknown ${overlay} decoration "${id}"`);
  const text = (x: number, y: number) =>
    `<text x="${x}" y="${y}" text-anchor="middle" dominant-baseline="central" font-size="30" font-family="${emojiFontStack.replaceAll('"', '&quot;')}">${choice.glyph}</text>`;
  const svg = `<svg xmlns="http://www.w3.org/2000/svg" width="128" height="128" viewBox="0 0 128 128">${text(32, 32)}${text(96, 96)}</svg>`;
  return `data:image/svg+xml,${encodeURIComponent(svg)}`;
}
