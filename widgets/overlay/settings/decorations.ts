/** The emoji that can be scattered over a plain colour; a label is also the last part of its message id. */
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

/** What this machine can draw. */
export function availableDecorations(test = glyphRenders): readonly DecorationChoice[] {
  return decorationChoices.filter(({ glyph }) => test(glyph));
}

/** The choice, unless this machine can't draw it. */
export function resolveDecoration(
  id: DecorationId | null,
  available: readonly DecorationChoice[],
): DecorationId | null {
  return available.some((choice) => choice.id === id) ? id : null;
}

/** A font draws every character that it lacks as the same box, also those that are none. */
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

/** A picture that, repeated, scatters an emoji over a cover. `overlay` names whose cover it is, should the id be wrong. */
export function decorationTile(id: string, overlay: string): string {
  const choice = decorationChoices.find((each) => each.id === id);
  if (!choice) throw new TypeError(`Unknown ${overlay} decoration "${id}"`);
  const text = (x: number, y: number) =>
    `<text x="${x}" y="${y}" text-anchor="middle" dominant-baseline="central" font-size="30" font-family="${emojiFontStack.replaceAll('"', '&quot;')}">${choice.glyph}</text>`;
  const svg = `<svg xmlns="http://www.w3.org/2000/svg" width="128" height="128" viewBox="0 0 128 128">${text(32, 32)}${text(96, 96)}</svg>`;
  return `data:image/svg+xml,${encodeURIComponent(svg)}`;
}
