import type { WheelSize } from './wheel-size.ts';

export interface Label {
  text: string;
  fontSize: number;
}

/** To which part of their size all labels shrink together for the longest one, and a long one alone after that. */
const [SMALLEST_SHARED, SMALL, SMALLEST] = [0.7, 0.45, 0.4];

/** Fits the titles between the ring in the middle and the rim. A long one comes close to the ring, or is cut there. */
export function fitLabels(titles: readonly string[], size: WheelSize, measure: MeasureText): Label[] {
  const nominal = size.labelFontBase * (1 - titles.length / 100 - 0.1);
  const [room, whole] = [roomForLabels(size), wayToRing(size)];
  const texts = titles.map((title) => title.trim());
  const fits = texts.map((text) => Math.min(1, room / measure(text, nominal)));
  const shared = Math.max(SMALLEST_SHARED, Math.min(...fits));
  return texts.map((text, index) => {
    const closeToRing = Math.min(SMALL, whole / measure(text, nominal));
    const fontSize = nominal * Math.max(SMALLEST, closeToRing, Math.min(shared, fits[index]!));
    const characters = [...text];
    const visible = Math.min(1, (whole * 1.01) / measure(text, fontSize));
    return { text: characters.slice(0, Math.floor(characters.length * visible)).join(''), fontSize };
  });
}

function roomForLabels({ chartWidth, outerCircle }: WheelSize): number {
  const radius = chartWidth / 2;
  return Math.max(0, radius - outerCircle - 0.215 * radius - 10);
}

/** Labels begin a tenth of the radius inside the rim. */
function wayToRing({ chartWidth, outerCircle }: WheelSize): number {
  return Math.max(0, 0.45 * chartWidth - outerCircle - 4);
}

export type MeasureText = (text: string, fontSize: number) => number;

let context: CanvasRenderingContext2D | null | undefined;

/** Without a canvas nothing is known to be too long. */
export const measureText: MeasureText = (text, fontSize) => {
  context ??= document.createElement('canvas').getContext('2d');
  if (!context) return 0;
  context.font = `${fontSize}px "Noto Sans", "Noto Sans JP"`;
  return context.measureText(text).width;
};
