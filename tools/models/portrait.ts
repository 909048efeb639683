import type { Relief } from './relief.ts';
import { dot, fillCurve, type Point, strokeCurve } from './strokes.ts';

export type Hair = 'short' | 'beard' | 'ribbon' | 'knot' | 'crown';

type Context = OffscreenCanvasRenderingContext2D;

/** An invented head in profile, looking to the right, or to the left with `mirrored`. */
export function portrait(relief: Relief, hair: Hair, { mirrored = false, scale = 1.12, x = 0, y = 0.02 } = {}): void {
  const placed = (paint: (context: Context) => void) => (context: Context) => {
    context.translate(x, y);
    context.scale(mirrored ? -scale : scale, scale);
    paint(context);
  };
  const stamp = (height: number, bevel: number, paint: (context: Context) => void) =>
    relief.stamp(height, bevel, placed(paint));
  const model = (height: number, blur: number, paint: (context: Context) => void) =>
    relief.model(height, blur, placed(paint));

  stamp(0.062, 0.16, (context) => fillCurve(context, BUST));
  // Cheekbone and jaw stand out, the eye lies deep.
  model(0.022, 0.05, (context) => dot(context, 0.13, -0.07, 0.07));
  model(0.018, 0.05, (context) =>
    fillCurve(context, [
      [0.2, 0.17],
      [0.05, 0.12],
      [-0.06, 0.02],
      [-0.03, 0.12],
      [0.08, 0.19],
    ]),
  );
  model(-0.026, 0.022, (context) => dot(context, 0.205, -0.2, 0.032));
  stamp(0.014, 0.02, (context) =>
    fillCurve(context, [
      [0.165, -0.192],
      [0.2, -0.212],
      [0.232, -0.196],
      [0.2, -0.18],
    ]),
  );
  model(0.016, 0.014, (context) =>
    strokeCurve(context, 0.022, [
      [0.14, -0.25],
      [0.2, -0.268],
      [0.238, -0.25],
    ]),
  );
  model(-0.014, 0.008, (context) => dot(context, 0.262, -0.055, 0.011));
  model(0.012, 0.012, (context) =>
    strokeCurve(context, 0.02, [
      [0.245, -0.08],
      [0.232, -0.055],
      [0.245, -0.035],
    ]),
  );
  model(-0.02, 0.006, (context) =>
    strokeCurve(context, 0.012, [
      [0.275, 0.045],
      [0.235, 0.047],
      [0.21, 0.055],
    ]),
  );
  HAIR[hair](stamp, model);
}

type Stamp = (height: number, bevel: number, paint: (context: Context) => void) => void;

const HAIR: Readonly<Record<Hair, (stamp: Stamp, model: Stamp) => void>> = {
  short: (stamp, model) => {
    hairOf(stamp, model, SHORT, strandsBetween(CROWN, NAPE, 13));
    ear(stamp, model);
  },
  beard: (stamp, model) => {
    hairOf(stamp, model, SHORT, strandsBetween(CROWN, NAPE, 13));
    hairOf(
      stamp,
      model,
      BEARD,
      strandsBetween(
        [
          [-0.02, -0.08],
          [0.05, 0.06],
          [0.17, 0.1],
        ],
        [
          [0.02, 0.17],
          [0.14, 0.3],
          [0.27, 0.25],
        ],
        10,
      ),
    );
    ear(stamp, model);
  },
  ribbon: (stamp, model) => {
    hairOf(
      stamp,
      model,
      TIED,
      strandsBetween(
        CROWN,
        [
          [-0.24, 0.16],
          [-0.27, 0.13],
          [-0.3, 0.1],
        ],
        13,
      ),
    );
    hairOf(
      stamp,
      model,
      [
        [-0.24, 0.13],
        [-0.33, 0.13],
        [-0.42, 0.3],
        [-0.38, 0.47],
        [-0.3, 0.4],
        [-0.24, 0.27],
      ],
      strandsBetween(
        [
          [-0.26, 0.14],
          [-0.32, 0.14],
        ],
        [
          [-0.32, 0.44],
          [-0.39, 0.46],
        ],
        5,
      ),
    );
    stamp(0.024, 0.02, (context) =>
      fillCurve(context, [
        [-0.2, 0.1],
        [-0.28, 0.15],
        [-0.36, 0.12],
        [-0.35, 0.18],
        [-0.27, 0.2],
        [-0.19, 0.16],
      ]),
    );
    hairOf(
      stamp,
      model,
      [
        [-0.1, -0.02],
        [0.02, -0.02],
        [0.03, 0.05],
        [-0.1, 0.06],
      ],
      [],
    );
  },
  knot: (stamp, model) => {
    hairOf(
      stamp,
      model,
      TIED,
      strandsBetween(
        CROWN,
        [
          [-0.3, 0.02],
          [-0.33, 0],
          [-0.36, -0.04],
        ],
        14,
      ),
    );
    hairOf(
      stamp,
      model,
      circle(-0.43, 0, 0.12),
      strandsBetween(
        [
          [-0.5, -0.08],
          [-0.42, -0.11],
        ],
        [
          [-0.46, 0.1],
          [-0.36, 0.06],
        ],
        5,
      ),
    );
    ear(stamp, model);
  },
  crown: (stamp, model) => {
    hairOf(
      stamp,
      model,
      TIED,
      strandsBetween(
        CROWN,
        [
          [-0.2, 0.14],
          [-0.26, 0.1],
          [-0.3, 0.04],
        ],
        14,
      ),
    );
    hairOf(
      stamp,
      model,
      [
        [-0.36, 0.02],
        [-0.25, 0.06],
        [-0.2, 0.16],
        [-0.26, 0.24],
        [-0.36, 0.2],
        [-0.42, 0.1],
      ],
      strandsBetween(
        [
          [-0.4, 0.06],
          [-0.3, 0.05],
        ],
        [
          [-0.32, 0.22],
          [-0.22, 0.2],
        ],
        5,
      ),
    );
    ear(stamp, model);
    stamp(0.028, 0.018, (context) => {
      strokeCurve(context, 0.05, [
        [0.13, -0.49],
        [-0.05, -0.43],
        [-0.25, -0.34],
        [-0.37, -0.2],
      ]);
      for (const [x, y, height] of [
        [0.08, -0.5, 0.09],
        [-0.04, -0.47, 0.13],
        [-0.16, -0.42, 0.11],
        [-0.28, -0.34, 0.09],
      ] as const) {
        fillCurve(context, [
          [x - 0.045, y + 0.03],
          [x - 0.02 - height * 0.3, y - height],
          [x + 0.05, y + 0.01],
        ]);
        dot(context, x - 0.02 - height * 0.3, y - height - 0.01, 0.022);
      }
    });
  },
};

function hairOf(stamp: Stamp, model: Stamp, outline: readonly Point[], strands: readonly (readonly Point[])[]): void {
  stamp(0.026, 0.05, (context) => fillCurve(context, outline));
  model(-0.022, 0.004, (context) => {
    context.beginPath();
    for (const strand of strands) strokeCurve(context, 0.011, strand);
  });
}

function ear(stamp: Stamp, model: Stamp): void {
  stamp(0.022, 0.022, (context) =>
    fillCurve(context, [
      [-0.06, -0.16],
      [0, -0.15],
      [0.01, -0.09],
      [-0.025, -0.03],
      [-0.055, -0.02],
      [-0.07, -0.09],
    ]),
  );
  model(-0.018, 0.008, (context) =>
    strokeCurve(context, 0.016, [
      [-0.035, -0.13],
      [-0.01, -0.11],
      [-0.025, -0.06],
    ]),
  );
}

/** Curves from the hairline back, each a little further along both. */
function strandsBetween(from: readonly Point[], to: readonly Point[], count: number): Point[][] {
  return Array.from({ length: count }, (_, index) => {
    const share = (index + 0.5) / count;
    const [a, b] = [along(from, share), along(to, share)];
    const middle: Point = [(a[0] + b[0]) / 2 + (a[1] - b[1]) * 0.16, (a[1] + b[1]) / 2 - (a[0] - b[0]) * 0.16];
    return [a, middle, b];
  });
}

function along(points: readonly Point[], share: number): Point {
  const place = share * (points.length - 1);
  const index = Math.min(Math.floor(place), points.length - 2);
  const [a, b] = [points[index]!, points[index + 1]!];
  const rest = place - index;
  return [a[0] + (b[0] - a[0]) * rest, a[1] + (b[1] - a[1]) * rest];
}

function circle(x: number, y: number, radius: number): Point[] {
  return Array.from({ length: 8 }, (_, index) => {
    const angle = (index / 8) * 2 * Math.PI;
    return [x + radius * Math.cos(angle), y + radius * Math.sin(angle)];
  });
}

// biome-ignore format: points of outlines, read as pairs
const BUST: readonly Point[] = [
  [0.13, -0.48], [0.205, -0.39], [0.238, -0.3], [0.238, -0.25], [0.228, -0.215], [0.262, -0.15], [0.318, -0.082],
  [0.312, -0.052], [0.262, -0.03], [0.262, -0.008], [0.285, 0.018], [0.262, 0.045], [0.278, 0.075], [0.25, 0.112],
  [0.262, 0.16], [0.235, 0.212], [0.17, 0.225], [0.09, 0.2], [0.055, 0.27], [0.075, 0.4], [0.18, 0.54], [0.02, 0.63],
  [-0.2, 0.62], [-0.36, 0.5], [-0.24, 0.38], [-0.21, 0.22], [-0.26, 0.1], [-0.36, -0.04], [-0.4, -0.24], [-0.33, -0.44],
  [-0.14, -0.56], [0.02, -0.56],
];
// biome-ignore format: as above
const SHORT: readonly Point[] = [
  [0.14, -0.47], [0.17, -0.4], [0.09, -0.34], [0.04, -0.25], [0.035, -0.12], [0, -0.05], [-0.04, -0.17], [-0.09, -0.14],
  [-0.1, 0.02], [-0.2, 0.14], [-0.26, 0.1], [-0.37, -0.04], [-0.41, -0.24], [-0.34, -0.45], [-0.14, -0.58], [0.04, -0.57],
];
// biome-ignore format: as above
const TIED: readonly Point[] = [
  [0.14, -0.47], [0.16, -0.38], [0.07, -0.31], [0.03, -0.2], [-0.02, -0.17], [-0.1, -0.06], [-0.2, 0.14], [-0.27, 0.11],
  [-0.37, -0.04], [-0.41, -0.24], [-0.34, -0.45], [-0.14, -0.58], [0.04, -0.57],
];
// biome-ignore format: as above
const BEARD: readonly Point[] = [
  [0.03, -0.12], [0.06, 0.02], [0.15, 0.06], [0.24, 0.02], [0.2, 0.06], [0.23, 0.095], [0.285, 0.13], [0.28, 0.24],
  [0.2, 0.32], [0.09, 0.26], [0.02, 0.14], [-0.02, -0.02],
];
const CROWN: readonly Point[] = [
  [0.14, -0.41],
  [0.06, -0.54],
  [-0.14, -0.56],
  [-0.32, -0.42],
  [-0.38, -0.24],
];
const NAPE: readonly Point[] = [
  [0.03, -0.1],
  [-0.02, -0.16],
  [-0.1, 0],
  [-0.2, 0.11],
  [-0.33, 0],
];
