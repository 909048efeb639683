/** The size for which the page was designed. */
const DESIGN = { width: 758, height: 647 };

export function scaleFor(width: number, height: number): number {
  if (width <= 0 || height <= 0) return 1;
  return Number(Math.min(width / DESIGN.width, height / DESIGN.height, 1).toFixed(4));
}
