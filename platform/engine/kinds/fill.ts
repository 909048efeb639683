import { unionBox } from '../boxes.ts';
import { isInPieces } from '../ink/erase.ts';
import { pathsOf } from '../ink/ink.ts';
import { boxOf } from '../ink/outline.ts';
import type { Inked } from '../ink/remains.ts';
import type { FillRecord } from '../records/index.ts';
import { WhiteboardObjectType } from '../vocabulary.ts';
import type { Kind } from './kind.ts';

/** Maximum number of corners of an area that the page draws itself. */
const maxCorners = 5000;

const areas = new WeakMap<FillRecord['rings'], Inked>();

/** An area of one colour, drawn like ink. */
export const fill: Kind<FillRecord> = {
  kind: 'fill',
  type: WhiteboardObjectType.Drawing,
  boundsOf: (record) => fill.areaOf!(record).area.map(boxOf).reduce(unionBox),

  areaOf({ rings }) {
    let area = areas.get(rings);
    if (!area) {
      area = { area: [rings] };
      areas.set(rings, area);
    }
    return area;
  },

  isLong: ({ rings }) => rings.reduce((sum, ring) => sum + ring.length / 2, 0) > maxCorners,

  hits: (record, at, reach) => !fill.isLong!(record) || isInPieces(fill.areaOf!(record).area, at, reach),

  draw(context, { color }, { remains }) {
    context.fillStyle = color;
    context.fill(pathsOf(remains).area);
  },
};
