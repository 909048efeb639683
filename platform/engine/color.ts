/** All channels range from 0 to 255; an alpha of 255 is opaque. */
export interface EngineColor {
  red: number;
  green: number;
  blue: number;
  alpha: number;
}

export const black: Readonly<EngineColor> = Object.freeze({ red: 0, green: 0, blue: 0, alpha: 255 });
export const white: Readonly<EngineColor> = Object.freeze({ red: 255, green: 255, blue: 255, alpha: 255 });
export const blackHex = '#000000';
export const whiteHex = '#FFFFFF';

/** Returns "#rrggbb" in lower case, or "#rrggbbaa" if the colour isn't opaque. */
export function colorToHex({ red, green, blue, alpha }: Readonly<EngineColor>): string {
  const parts = alpha === 255 ? [red, green, blue] : [red, green, blue, alpha];
  return `#${parts.map((part) => part.toString(16).padStart(2, '0')).join('')}`;
}

/** Reads "#rrggbb" and "#rrggbbaa" in either case. Other texts aren't detected. */
export function hexToColor(text: string): EngineColor {
  const part = (from: number) => Number.parseInt(text.slice(from, from + 2), 16);
  return { red: part(1), green: part(3), blue: part(5), alpha: text.length === 9 ? part(7) : 255 };
}
