/** Width of the Spinner's and the Timer's usual window (pixels), in which the lines look right. */
const USUAL_WIDTH = 500;

/**
 * Returns a copy of an animation whose lines grow less than the rest of it in a larger window, where rays of fireworks
 * would look like sticks.
 */
export function withThinLines(animation: object, stage: { clientWidth: number; clientHeight: number }): object {
  const growth = Math.max(stage.clientWidth, stage.clientHeight) / USUAL_WIDTH;
  const copy = structuredClone(animation);
  if (growth > 1) scaleLines(copy, 1 / Math.sqrt(growth));
  return copy;
}

/** Part of the animation's format: a shape of the type "st" is a line, with its width in `w`. */
interface Line {
  ty: 'st';
  w: { k: number };
}

function scaleLines(part: object, factor: number): void {
  if (isLine(part)) part.w.k *= factor;
  for (const inner of Object.values(part)) {
    if (typeof inner === 'object' && inner !== null) scaleLines(inner, factor);
  }
}

function isLine(part: object): part is Line {
  return 'ty' in part && part.ty === 'st';
}
