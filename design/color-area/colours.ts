/**
 * Converts between "#rrggbb" text and hue, saturation and brightness, and picks a black or white
 * foreground. Text is parsed in `channels`, whose TypeError for malformed input passes through the
 * functions that take a colour. Hues may lie outside the circle when converting to text, but
 * saturation and brightness must stay within 0 to 100.
 */
export interface HsvColour {
  /** 0 to 360. */
  hue: number;
  /** 0 to 100. */
  saturation: number;
  /** Brightness, 0 to 100. */
  value: number;
}

export function isHexColour(candidate: unknown): candidate is string {
  return typeof candidate === 'string' && /^#[\da-f]{6}$/i.test(candidate);
}

/** Doesn't round, so that converting a colour back returns the same one. */
export function hexToHsv(colour: string): HsvColour {
  const [r, g, b] = channels(colour);
  const max = Math.max(r, g, b);
  const range = max - Math.min(r, g, b);
  // The largest channel picks the sector: #00A49A has green on top, so 154 / 164 + 2 = 2.94, times
  // 60 is 176.34. Greys divide 0 by 0 here; the NaN is dropped because `range` is 0.
  const sector = max === r ? ((g - b) / range) % 6 : max === g ? (b - r) / range + 2 : (r - g) / range + 4;
  return {
    hue: range === 0 ? 0 : (sector * 60 + 360) % 360,
    saturation: max === 0 ? 0 : (range / max) * 100,
    value: max * 100,
  };
}

export function hsvToHex({ hue, saturation, value }: HsvColour): string {
  const sector = wrapHue(hue) / 60;
  const chroma = (value / 100) * (saturation / 100);
  const second = chroma * (1 - Math.abs((sector % 2) - 1));
  const base = value / 100 - chroma;
  // One row per 60 degrees. `wrapHue` keeps the index within 0 to 5; an unwrapped 360 would look
  // up a seventh row.
  const rgb = [
    [chroma, second, 0],
    [second, chroma, 0],
    [0, chroma, second],
    [0, second, chroma],
    [second, 0, chroma],
    [chroma, 0, second],
  ][Math.floor(sector)]!;
  const digits = rgb.map((channel) =>
    Math.round((channel + base) * 255)
      .toString(16)
      .padStart(2, '0'),
  );
  return `#${digits.join('')}`.toUpperCase();
}

export function wrapHue(hue: number): number {
  // The remainder keeps the sign of a negative hue, hence the second step: -18 + 360 gives 342.
  return ((hue % 360) + 360) % 360;
}

/** Relative luminance as defined by the accessibility guidelines. */
export function relativeLuminance(colour: string): number {
  const [r, g, b] = channels(colour).map((channel) =>
    channel <= 0.04045 ? channel / 12.92 : ((channel + 0.055) / 1.055) ** 2.4,
  ) as [number, number, number];
  return 0.2126 * r + 0.7152 * g + 0.0722 * b;
}

/** Returns black or white, whichever has more contrast to the colour. */
export function contrastForeground(colour: string): '#000000' | '#FFFFFF' {
  const luminance = relativeLuminance(colour) + 0.05;
  return luminance / 0.05 >= 1.05 / luminance ? '#000000' : '#FFFFFF';
}

function channels(colour: string): [number, number, number] {
  if (!isHexColour(colour)) {
    throw new TypeError(`Expected a six-digit hexadecimal colour, received "${colour}"`);
  }
  const channel = (start: number) => Number.parseInt(colour.slice(start, start + 2), 16) / 255;
  return [channel(1), channel(3), channel(5)];
}
