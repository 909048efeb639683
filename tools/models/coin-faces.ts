import bank from '@mdi/svg/svg/bank.svg?raw';
import barley from '@mdi/svg/svg/barley.svg?raw';
import bird from '@mdi/svg/svg/bird.svg?raw';
import bridge from '@mdi/svg/svg/bridge.svg?raw';
import crown from '@mdi/svg/svg/crown.svg?raw';
import fleur from '@mdi/svg/svg/fleur-de-lis.svg?raw';
import pine from '@mdi/svg/svg/pine-tree.svg?raw';
import shield from '@mdi/svg/svg/shield.svg?raw';
import torch from '@mdi/svg/svg/torch.svg?raw';
import type { CoinType } from '../../widgets/coin-counter/index.ts';
import { type Hair, portrait } from './portrait.ts';
import type { Relief } from './relief.ts';
import { beads, dot, type Point, ring, star, strokeCurve, text, textOnArc } from './strokes.ts';

type Context = OffscreenCanvasRenderingContext2D;
type Face = (relief: Relief) => void;

const LETTERS = 0.024;
const LETTER_BEVEL = 0.014;

/** Lettering and small marks, all of one height. */
function letters(relief: Relief, paint: (context: Context) => void): void {
  relief.stamp(LETTERS, LETTER_BEVEL, paint);
}

/** A head between an inscription and a year. */
function head(hair: Hair, { mirrored = false, above = 'LIBERTY', year = '2031', ring: inner = 0.88 } = {}): Face {
  return (relief) => {
    portrait(relief, hair, { mirrored, scale: 1.2 * inner, y: 0.05 });
    letters(relief, (context) => {
      textOnArc(context, above, { radius: inner * 0.84, angle: mirrored ? 0.95 : -0.95, size: 0.2, spacing: 0.2 });
      textOnArc(context, year, { radius: inner * 0.84, angle: mirrored ? 2.2 : -2.2, size: 0.17 });
    });
  };
}

/** An emblem between two lines of text. */
function emblem(picture: string, above: string, below: string, { size = 1, lines = 0.19, y = -0.02 } = {}): Face {
  return (relief) => {
    puffy(relief, picture, size, [0, y]);
    letters(relief, (context) => {
      textOnArc(context, above, { radius: 0.77, size: lines });
      textOnArc(context, below, { radius: 0.77, size: lines, angle: Math.PI });
    });
  };
}

/** A large number and what it counts, with the twelve stars around. */
function euroValue(value: string, unit: string, bimetal = false): Face {
  return (relief) => {
    const reach = bimetal ? 0.86 : 0.8;
    relief.stamp(0.03, 0.02, (context) =>
      text(context, value, [-0.2, -0.06], { size: value.length > 1 ? 0.78 : 1.02, weight: 900 }),
    );
    letters(relief, (context) => {
      text(context, 'EURO', [value.length > 1 ? 0.36 : 0.3, -0.02], { size: 0.24, weight: 800 });
      text(context, unit, [value.length > 1 ? 0.36 : 0.3, 0.2], { size: 0.21, weight: 800 });
      for (let index = 0; index < 12; index += 1) {
        const angle = (index / 12) * 2 * Math.PI - Math.PI / 2;
        star(context, reach * Math.cos(angle), reach * Math.sin(angle), 0.055);
      }
    });
    relief.stamp(0.01, 0.008, (context) => {
      for (let line = 0; line < 6; line += 1) {
        strokeCurve(context, 0.012, [
          [0.12 + line * 0.07, -0.62 + line * 0.03],
          [0.1 + line * 0.07, -0.42],
          [0.09 + line * 0.07, -0.24],
        ]);
      }
    });
  };
}

/** The side that every country fills with a picture of its own. */
function euroPicture(picture: string, bimetal = false): Face {
  return (relief) => {
    puffy(relief, picture, 0.96, [0, -0.02]);
    letters(relief, (context) => {
      const reach = bimetal ? 0.86 : 0.8;
      for (let index = 0; index < 12; index += 1) {
        const angle = (index / 12) * 2 * Math.PI - Math.PI / 2;
        star(context, reach * Math.cos(angle), reach * Math.sin(angle), 0.055);
      }
      text(context, '2031', [0, 0.56], { size: 0.15 });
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
    portrait(relief, 'crown', { scale: 1.16 * inner, y: 0.06 });
    letters(relief, (context) => {
      textOnArc(context, 'UNITED', { radius: inner * 0.85, angle: -1.2, size: 0.17 });
      textOnArc(context, 'KINGDOM', { radius: inner * 0.85, angle: 1.2, size: 0.17 });
      textOnArc(context, '2031', { radius: inner * 0.85, angle: Math.PI, size: 0.16 });
    });
  };
}

function framed(face: Face, frame: (context: Context) => void): Face {
  return (relief) => {
    face(relief);
    letters(relief, frame);
  };
}

const beaded = (face: Face) => framed(face, (context) => beads(context, 0.9, 72, 0.013));

export const faces: Readonly<Record<CoinType, { heads: Face; tails: Face }>> = {
  penny: { heads: head('beard'), tails: emblem(shield, 'ONE CENT', 'AMERICA', { size: 0.95 }) },
  nickel: {
    heads: head('ribbon', { mirrored: true }),
    tails: emblem(bank, 'UNITED STATES', 'FIVE CENTS', { size: 1.0, lines: 0.17 }),
  },
  dime: {
    heads: head('short', { mirrored: true }),
    tails: emblem(torch, 'UNITED STATES', 'ONE DIME', { size: 1.02, lines: 0.18 }),
  },
  quarter: {
    heads: head('ribbon', { mirrored: true }),
    tails: emblem(bird, 'UNITED STATES', 'QUARTER DOLLAR', { size: 1.06, lines: 0.155 }),
  },
  half_dollar: {
    heads: head('short', { mirrored: true }),
    tails: emblem(shield, 'UNITED STATES', 'HALF DOLLAR', { size: 1.0, lines: 0.16 }),
  },
  dollar_coin: { heads: head('knot'), tails: dollar() },
  one_euro_cent: { heads: euroPicture(pine), tails: euroValue('1', 'CENT') },
  two_euro_cent: { heads: euroPicture(pine), tails: euroValue('2', 'CENT') },
  five_euro_cent: { heads: euroPicture(pine), tails: euroValue('5', 'CENT') },
  ten_euro_cent: { heads: euroPicture(bridge), tails: euroValue('10', 'CENT') },
  twenty_euro_cent: { heads: euroPicture(bridge), tails: euroValue('20', 'CENT') },
  fifty_euro_cent: { heads: euroPicture(bridge), tails: euroValue('50', 'CENT') },
  one_euro: { heads: euroPicture(bird, true), tails: euroValue('1', '', true) },
  two_euro: { heads: euroPicture(bird, true), tails: euroValue('2', '', true) },
  one_penny_uk: { heads: beaded(ukHead()), tails: beaded(ukValue('ONE PENNY', '1', crown)) },
  two_pence_uk: { heads: beaded(ukHead()), tails: beaded(ukValue('TWO PENCE', '2', fleur)) },
  five_pence_uk: { heads: beaded(ukHead()), tails: beaded(ukValue('FIVE PENCE', '5', fleur)) },
  ten_pence_uk: { heads: beaded(ukHead()), tails: beaded(ukValue('TEN PENCE', '10', shield)) },
  twenty_pence_uk: { heads: ukHead(0.84), tails: ukValue('TWENTY PENCE', '20', crown) },
  fifty_pence_uk: { heads: ukHead(0.84), tails: ukValue('FIFTY PENCE', '50', shield) },
  one_pound_uk: { heads: ukHead(0.86), tails: ukValue('ONE POUND', '£1', crown) },
  two_pounds_uk: { heads: ukHead(0.88), tails: ukValue('TWO POUNDS', '£2', barley) },
};

function dollar(): Face {
  return (relief) => {
    relief.stamp(0.03, 0.02, (context) => text(context, '$1', [0, 0], { size: 0.86, weight: 900 }));
    letters(relief, (context) => {
      textOnArc(context, 'UNITED STATES', { radius: 0.77, size: 0.17 });
      textOnArc(context, 'ONE DOLLAR', { radius: 0.77, size: 0.17, angle: Math.PI });
    });
  };
}

/** A flat drawing, pumped up. */
function puffy(relief: Relief, picture: string, size: number, [x, y]: Point): void {
  const path = new Path2D(picture.match(/ d="([^"]+)"/)![1]!);
  relief.stamp(0.034, 0.045, (context) => {
    context.translate(x - size / 2, y - size / 2);
    context.scale(size / 24, size / 24);
    context.fill(path);
  });
}

void dot;
void ring;
