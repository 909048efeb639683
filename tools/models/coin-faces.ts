/*
 * Draws the relief of both sides of every coin. The builders only return a Face; nothing is drawn
 * until that is called with a Relief, into which it presses shapes by height and bevel. Pictures
 * come from icon outlines or from points given here, and lettering goes through one shared helper.
 * The table `faces` at the end joins them by coin type and is what the mesh code reads.
 */
import bank from '@mdi/svg/svg/bank.svg?raw';
import barley from '@mdi/svg/svg/barley.svg?raw';
import bridge from '@mdi/svg/svg/bridge.svg?raw';
import castle from '@mdi/svg/svg/castle.svg?raw';
import crown from '@mdi/svg/svg/crown.svg?raw';
import fleur from '@mdi/svg/svg/fleur-de-lis.svg?raw';
import pine from '@mdi/svg/svg/pine-tree.svg?raw';
import shield from '@mdi/svg/svg/shield-cross.svg?raw';
import torch from '@mdi/svg/svg/torch.svg?raw';
import type { CoinType } from '../../widgets/coin-counter/index.ts';
import { type Hair, portrait } from './portrait.ts';
import type { Relief } from './relief.ts';
import { beads, dot, fillCurve, type Point, star, strokeCurve, text, textOnArc } from './strokes.ts';

type Context = OffscreenCanvasRenderingContext2D;
/**
 * Lengths are in radii of the coin, measured from its middle, with y running down as on a canvas.
 */
type Face = (relief: Relief) => void;

/** The ring of a coin of two metals bears the stars. */
const BIMETAL = 0.86;

/**
 * The height and the bevel that `letters` passes on; changing them alters the inscriptions, years
 * and small stars of all coins together.
 */
const LETTERS = 0.024;
const LETTER_BEVEL = 0.014;

/** Lettering and small marks, all of one height. */
function letters(relief: Relief, paint: (context: Context) => void): void {
  relief.stamp(LETTERS, LETTER_BEVEL, paint);
}

/** A head between an inscription and a year. */
function head(hair: Hair, { mirrored = false, above = 'LIBERTY', year = '2031', ring: inner = 0.88 } = {}): Face {
  return (relief) => {
    // Head and text both follow the ring: at 0.88 the head's scale is 1.056 and the text runs at a
    // radius of about 0.74. A mirrored head flips the sign of both text angles, so the words
    // change sides with it.
    portrait(relief, hair, { mirrored, scale: 1.2 * inner, y: 0.05 });
    letters(relief, (context) => {
      textOnArc(context, above, { radius: inner * 0.84, angle: mirrored ? 0.95 : -0.95, size: 0.2, spacing: 0.2 });
      textOnArc(context, year, { radius: inner * 0.84, angle: mirrored ? 2.2 : -2.2, size: 0.17 });
    });
  };
}

/** An emblem between two lines of text. */
function emblem(picture: Face, above: string, below: string): Face {
  return (relief) => {
    picture(relief);
    letters(relief, (context) => {
      textOnArc(context, above, { radius: 0.76, size: 0.18 });
      // Longer lines get smaller type to fit the arc: QUARTER DOLLAR has 14 characters and takes
      // 0.165, while HALF DOLLAR has just 11 and keeps 0.19.
      textOnArc(context, below, { radius: 0.76, size: below.length > 11 ? 0.165 : 0.19, angle: Math.PI, weight: 800 });
    });
  };
}

const hall: Face = (relief) => {
  puffy(relief, bank, 1.04, [0, 0.03]);
  // The arc runs clockwise from left to right over the top, so the fill is the upper half of a
  // disc: a dome from y = -0.45 down to -0.34.
  relief.stamp(0.03, 0.05, (context) => {
    context.beginPath();
    context.arc(0, -0.34, 0.11, Math.PI, 0);
    context.fill();
  });
};

const torchAndTwigs: Face = (relief) => {
  puffy(relief, torch, 1.06, [0, 0]);
  for (const side of [-1, 1]) {
    relief.stamp(0.024, 0.03, (context) => {
      // Canvas transforms reach the points in reverse order: the 24-unit icon is first centred on
      // the origin, then shrunk to 0.72, tilted about its own middle and moved aside. Both twigs
      // lean outwards. The transform is not restored, so each stamp has to start from a fresh one.
      context.translate(side * 0.34, 0.04);
      context.rotate(side * 0.16);
      context.scale(0.72 / 24, 0.72 / 24);
      context.translate(-12, -12);
      context.fill(pathOf(barley));
    });
  }
};

const stripedShield: Face = (relief) => shieldWithStripes(relief, 0.52, -0.01);

/** Upright stripes below a field of stars. */
function shieldWithStripes(relief: Relief, size: number, y: number): void {
  // Given for a shield about two units high; `placed` scales it and then shifts it by y. With a
  // size of 0.52 and y = -0.01 the tip lands at about 0.47.
  const outline: readonly Point[] = [
    [-0.72, -0.8],
    [0, -0.9],
    [0.72, -0.8],
    [0.74, 0.05],
    [0.44, 0.62],
    [0, 0.92],
    [-0.44, 0.62],
    [-0.74, 0.05],
  ];
  const placed = (points: readonly Point[]) => points.map(([px, py]): Point => [px * size, py * size + y]);
  relief.stamp(0.03, 0.04, (context) => fillCurve(context, placed(outline)));
  // A negative height sinks the strokes into the shield. The lower end of a stripe follows the
  // taper of the outline: 0.72 in the middle, but 0.47 at x = 0.5 or -0.5.
  relief.model(-0.02, 0.004, (context) => {
    for (const x of [-0.5, -0.25, 0, 0.25, 0.5])
      strokeCurve(
        context,
        0.07 * size,
        placed([
          [x, -0.25],
          [x, 0.3],
          [x, 0.72 - x * x],
        ]),
      );
    // The groove across parts the field of stars from the stripes, which begin a little lower, at
    // -0.25.
    strokeCurve(
      context,
      0.05 * size,
      placed([
        [-0.7, -0.34],
        [0, -0.36],
        [0.7, -0.34],
      ]),
    );
  });
  // The stars are stamped upwards again, above that groove; their distance and size grow with the
  // shield.
  relief.stamp(0.014, 0.012, (context) => {
    for (const x of [-0.42, 0, 0.42]) star(context, x * size, y - 0.58 * size, 0.16 * size);
  });
}

/** Drawn for a coin without text, so it is made smaller. */
const EAGLE = 0.86;

const eagle: Face = (relief) => {
  // Shadows the relief's own methods, so that all parts of the eagle shrink about the middle
  // together. Only the drawing is scaled; heights, bevels and blurs stay as written.
  const stamp: Relief['stamp'] = (height, bevel, paint) => relief.stamp(height, bevel, scaled(EAGLE, paint));
  const model: Relief['model'] = (height, blur, paint) => relief.model(height, blur, scaled(EAGLE, paint));
  for (const side of [-1, 1]) {
    // Points are given for the right wing; side = -1 mirrors them to the left.
    const wing = (points: readonly Point[]) => points.map(([x, y]): Point => [side * x, y]);
    stamp(0.03, 0.06, (context) =>
      fillCurve(
        context,
        wing([
          [0.06, -0.12],
          [0.2, -0.3],
          [0.4, -0.44],
          [0.6, -0.42],
          [0.56, -0.24],
          [0.48, -0.04],
          [0.34, 0.12],
          [0.18, 0.2],
          [0.07, 0.16],
        ]),
      ),
    );
    // Eight sunken strokes fan out as share goes from 0 to 1. The first ends at (0.2, 0.2), near
    // the body, and the last at (0.6, -0.3), by the tip of the wing.
    model(-0.022, 0.005, (context) => {
      for (let feather = 0; feather < 8; feather += 1) {
        const share = feather / 7;
        strokeCurve(
          context,
          0.014,
          wing([
            [0.14 + 0.16 * share, -0.06 - 0.16 * share],
            [0.22 + 0.24 * share, 0.05 - 0.22 * share],
            [0.2 + 0.4 * share, 0.2 - 0.5 * share],
          ]),
        );
      }
    });
  }
  stamp(0.026, 0.05, (context) =>
    fillCurve(context, [
      [-0.07, 0.18],
      [0.07, 0.18],
      [0.17, 0.42],
      [0, 0.47],
      [-0.17, 0.42],
    ]),
  );
  // Grooves in the tail spread downwards: the outer one runs from x = 0.048 to 0.096.
  model(-0.018, 0.005, (context) => {
    for (const x of [-0.08, -0.03, 0.03, 0.08])
      strokeCurve(context, 0.012, [
        [x * 0.6, 0.24],
        [x * 1.2, 0.44],
      ]);
  });
  // The body covers the places where the wings and the tail meet, so its points must keep
  // overlapping theirs.
  stamp(0.034, 0.07, (context) =>
    fillCurve(context, [
      [0, -0.26],
      [0.1, -0.12],
      [0.12, 0.08],
      [0, 0.27],
      [-0.12, 0.08],
      [-0.1, -0.12],
    ]),
  );
  // A round head with a beak whose tip, at x = 0.145, points to the right; unlike the wings, it is
  // not mirrored.
  stamp(0.03, 0.05, (context) => {
    dot(context, -0.015, -0.32, 0.08);
    fillCurve(context, [
      [0.02, -0.38],
      [0.1, -0.36],
      [0.145, -0.3],
      [0.09, -0.31],
      [0.03, -0.28],
    ]);
  });
};

/**
 * Leaves the context scaled when it returns, so it suits a paint that has a stamp or model call to
 * itself.
 */
function scaled(scale: number, paint: (context: Context) => void): (context: Context) => void {
  return (context) => {
    context.scale(scale, scale);
    paint(context);
  };
}

/**
 * The shield goes on after the eagle and outside its scaling, so changing EAGLE does not resize or
 * move it.
 */
const eagleWithShield: Face = (relief) => {
  eagle(relief);
  shieldWithStripes(relief, 0.18, 0.03);
};

const oneDollar: Face = (relief) => {
  relief.stamp(0.032, 0.022, (context) => text(context, '$1', [0, 0.01], { size: 0.9, weight: 900 }));
  letters(relief, (context) => {
    for (const x of [-0.5, 0.5]) star(context, x * 1.18, 0, 0.06);
  });
};

/** A large number and what it counts, with the twelve stars around. */
function euroValue(value: string, unit: string, reach = 0.8): Face {
  return (relief) => {
    relief.stamp(0.009, 0.008, (context) => {
      // Beside the number: as many as there is room for.
      for (let line = value.length > 1 ? 4 : 0; line < 6; line += 1) {
        const x = 0.24 + line * 0.075;
        strokeCurve(context, 0.014, [
          [x, -0.6 + line * 0.05],
          [x - 0.03, -0.36],
          [x - 0.02, -0.08],
          [x + 0.02, 0.14],
        ]);
      }
    });
    // Two digits are set smaller and closer to the middle than one, which leaves room for the
    // lines on the right.
    relief.stamp(0.032, 0.022, (context) =>
      text(context, value, [value.length > 1 ? -0.07 : -0.14, -0.13], {
        size: value.length > 1 ? 0.84 : 1.06,
        weight: 900,
      }),
    );
    letters(relief, (context) => {
      text(context, unit, [0, 0.42], { size: unit.length > 4 ? 0.2 : 0.26, weight: 800 });
      euroStars(context, reach);
    });
  };
}

/**
 * Subtracting a quarter turn puts star 0 at the top; star 3 is then at the right. On coins of two
 * metals the reach is 0.86, so the stars begin at about 0.8, outside the core.
 */
function euroStars(context: Context, reach: number): void {
  for (let index = 0; index < 12; index += 1) {
    const angle = (index / 12) * 2 * Math.PI - Math.PI / 2;
    star(context, reach * Math.cos(angle), reach * Math.sin(angle), 0.062);
  }
}

/** The side that every country fills with a picture of its own. */
function euroPicture(picture: string, reach = 0.8): Face {
  return (relief) => {
    puffy(relief, picture, 1.14, [0, -0.06]);
    letters(relief, (context) => {
      euroStars(context, reach);
      text(context, '2031', [0, 0.54], { size: 0.15 });
    });
  };
}

/** A part of a shield, as on the smaller British coins. */
function ukValue(words: string, value: string, picture: string): Face {
  return (relief) => {
    puffy(relief, picture, 0.86, [0, -0.16]);
    relief.stamp(0.028, 0.016, (context) => text(context, value, [0, 0.45], { size: 0.36, weight: 900 }));
    letters(relief, (context) => textOnArc(context, words, { radius: 0.76, size: 0.19 }));
  };
}

function ukHead(inner = 0.88): Face {
  return (relief) => {
    // A smaller `inner` pulls head and words in together: 0.84 sets the words at a radius of 0.714
    // instead of 0.748. The twenty and fifty pence, which are not round, use it.
    portrait(relief, 'crown', { scale: 1.16 * inner, y: 0.06 });
    letters(relief, (context) => {
      textOnArc(context, 'UNITED', { radius: inner * 0.85, angle: -1.2, size: 0.17 });
      textOnArc(context, 'KINGDOM', { radius: inner * 0.85, angle: 1.2, size: 0.17 });
      textOnArc(context, '2031', { radius: inner * 0.85, angle: Math.PI, size: 0.16 });
    });
  };
}

/**
 * The frame is stamped after the face, as lettering, so any face can be given one without knowing
 * of it.
 */
function framed(face: Face, frame: (context: Context) => void): Face {
  return (relief) => {
    face(relief);
    letters(relief, frame);
  };
}

const beaded = (face: Face) => framed(face, (context) => beads(context, 0.9, 72, 0.013));

/**
 * The Record type makes the compiler ask for both sides of every CoinType, so a new coin needs an
 * entry here.
 */
export const faces: Readonly<Record<CoinType, { heads: Face; tails: Face }>> = {
  penny: { heads: head('beard'), tails: emblem(stripedShield, 'UNITED STATES', 'ONE CENT') },
  nickel: { heads: head('ribbon', { mirrored: true }), tails: emblem(hall, 'UNITED STATES', 'FIVE CENTS') },
  dime: { heads: head('short', { mirrored: true }), tails: emblem(torchAndTwigs, 'UNITED STATES', 'ONE DIME') },
  quarter: { heads: head('ribbon', { mirrored: true }), tails: emblem(eagle, 'UNITED STATES', 'QUARTER DOLLAR') },
  half_dollar: {
    heads: head('short', { mirrored: true }),
    tails: emblem(eagleWithShield, 'UNITED STATES', 'HALF DOLLAR'),
  },
  dollar_coin: { heads: head('knot'), tails: emblem(oneDollar, 'UNITED STATES', 'ONE DOLLAR') },
  one_euro_cent: { heads: euroPicture(pine), tails: euroValue('1', 'EURO CENT') },
  two_euro_cent: { heads: euroPicture(pine), tails: euroValue('2', 'EURO CENT') },
  five_euro_cent: { heads: euroPicture(pine), tails: euroValue('5', 'EURO CENT') },
  ten_euro_cent: { heads: euroPicture(bridge), tails: euroValue('10', 'EURO CENT') },
  twenty_euro_cent: { heads: euroPicture(bridge), tails: euroValue('20', 'EURO CENT') },
  fifty_euro_cent: { heads: euroPicture(bridge), tails: euroValue('50', 'EURO CENT') },
  one_euro: { heads: euroPicture(castle, BIMETAL), tails: euroValue('1', 'EURO', BIMETAL) },
  two_euro: { heads: euroPicture(castle, BIMETAL), tails: euroValue('2', 'EURO', BIMETAL) },
  one_penny_uk: { heads: beaded(ukHead()), tails: beaded(ukValue('ONE PENNY', '1', crown)) },
  two_pence_uk: { heads: beaded(ukHead()), tails: beaded(ukValue('TWO PENCE', '2', fleur)) },
  five_pence_uk: { heads: beaded(ukHead()), tails: beaded(ukValue('FIVE PENCE', '5', fleur)) },
  ten_pence_uk: { heads: beaded(ukHead()), tails: beaded(ukValue('TEN PENCE', '10', shield)) },
  twenty_pence_uk: { heads: ukHead(0.84), tails: ukValue('TWENTY PENCE', '20', crown) },
  fifty_pence_uk: { heads: ukHead(0.84), tails: ukValue('FIFTY PENCE', '50', shield) },
  one_pound_uk: { heads: ukHead(0.86), tails: ukValue('ONE POUND', '£1', crown) },
  two_pounds_uk: { heads: ukHead(0.88), tails: ukValue('TWO POUNDS', '£2', barley) },
};

/** A flat drawing, pumped up. */
function puffy(relief: Relief, picture: string, size: number, [x, y]: Point): void {
  const path = pathOf(picture);
  relief.stamp(0.034, 0.045, (context) => {
    // Moves in coin units first and scales afterwards, which centres the 24-unit icon on the given
    // point. With size 1.14 at (0, -0.06) it reaches from -0.57 to 0.57 across and from -0.63 to
    // 0.51 down.
    context.translate(x - size / 2, y - size / 2);
    context.scale(size / 24, size / 24);
    context.fill(path);
  });
}

/**
 * Takes the first `d` attribute only, so an icon has to be a single path. The space before the `d`
 * keeps an `id` from matching. A picture without a path makes this throw.
 */
function pathOf(picture: string): Path2D {
  return new Path2D(picture.match(/ d="([^"]+)"/)![1]!);
}
