import { writeFileSync } from 'node:fs';
import { join } from 'node:path';
import { project } from './setup.mjs';

/** Draws the celebrations of the Spinner and the Timer: `node tools/celebrations.mjs`. */

/** Always the same numbers, so that a new run changes only what was changed here. */
function numbersFrom(seed) {
  let state = seed;
  return () => {
    state = (state * 16807) % 2147483647;
    return (state - 1) / 2147483646;
  };
}

const still = (value) => ({ a: 0, k: value });

/** Values at frames: `[frame, value, easing]`, the easing being that of the way to the next. */
const moving = (steps) => ({
  a: 1,
  k: steps.map(([t, value, ease = LINEAR]) => ({ t: round(t), s: [value].flat().map(round), ...ease })),
});

const easing = (x1, y1, x2, y2) => ({ o: { x: [x1], y: [y1] }, i: { x: [x2], y: [y2] } });
const LINEAR = easing(0.33, 0.33, 0.67, 0.67);
const SLOWING = easing(0.1, 0.6, 0.4, 1);
const SWAYING = easing(0.45, 0, 0.55, 1);

const round = (value) => Math.round(value * 10) / 10;
const color = (hex) => [1, 3, 5].map((at) => Math.round((parseInt(hex.slice(at, at + 2), 16) / 255) * 1000) / 1000);

const placed = ({ p = [0, 0], a = [0, 0], s = [100, 100], r = 0, o = 100 }) => {
  const property = (value) => (value?.k ? value : still(value));
  return { p: property(p), a: property(a), s: property(s), r: property(r), o: property(o) };
};

const group = (nm, items) => ({ ty: 'gr', nm, it: [...items, { ty: 'tr', ...placed({}) }] });
const fill = (hex) => ({ ty: 'fl', c: still([...color(hex), 1]), o: still(100), r: 1 });
const stroke = (hex, width) => ({ ty: 'st', c: still([...color(hex), 1]), o: still(100), w: width, lc: 2, lj: 2 });

const layer = (ind, nm, { ip = 0, op, ...transform }, rest) => ({
  ddd: 0,
  ind,
  nm,
  sr: 1,
  ks: placed(transform),
  ao: 0,
  ip,
  op,
  st: ip,
  bm: 0,
  ...rest,
});

const precomposition = (ind, nm, refId, [w, h], place) => layer(ind, nm, place, { ty: 0, refId, w, h });

const colors = ['#F0389F', '#F05E0C', '#FFC533', '#66A500', '#00A49A', '#429BDF', '#6D61F0', '#DA99FF'];

/** Two poppers at the lower corners: up in a blink, and down in a flutter. */
function confetti() {
  const [width, height, frames] = [609, 812, 240];
  const random = numbersFrom(7);
  const between = (min, max) => min + random() * (max - min);

  const kinds = {
    streamers: () => {
      const length = between(26, 40);
      const points = [0, 1, 2, 3, 4].map((step) => [step % 2 === 0 ? -5 : 5, (step / 4 - 0.5) * length]);
      const bend = points.map(() => [0, length / 9]);
      const path = { c: false, v: points, i: bend.map(([x, y]) => [x, -y]), o: bend };
      return { shape: { ty: 'sh', ks: still(path) }, line: 4 };
    },
    circles: () => ({ shape: { ty: 'el', p: still([0, 0]), s: still(Array(2).fill(round(between(8, 13)))) } }),
    stars: () => ({
      shape: {
        ty: 'sr',
        sy: 1,
        pt: still(5),
        p: still([0, 0]),
        r: still(0),
        or: still(round(between(9, 13))),
        os: still(0),
        ir: still(5),
        is: still(0),
      },
    }),
    rectangles: () => ({ shape: { ty: 'rc', p: still([0, 0]), s: still([9, round(between(15, 20))]), r: still(1) } }),
    squares: () => ({ shape: { ty: 'rc', p: still([0, 0]), s: still([12, 12]), r: still(1) } }),
  };

  const pieces = Array.from({ length: 110 }, (_, at) => {
    const names = Object.keys(kinds);
    const kind = names[at % names.length];
    const { shape, line } = kinds[kind]();
    const fromLeft = at % 2 === 0;
    const start = random() * 14;
    const [x0, y0] = [fromLeft ? -12 : width + 12, height * between(0.86, 1)];
    const reach = between(0.12, 0.95) * width;
    const top = [fromLeft ? reach : width - reach, between(0.02, 0.5) * height];
    const risen = start + between(26, 44);
    const landed = between(175, frames);
    const sway = between(14, 46) * (random() < 0.5 ? -1 : 1);
    const falls = [1, 2, 3, 4].map((step) => [
      risen + ((landed - risen) * step) / 4,
      [top[0] + (step % 2 ? sway : -sway / 2), top[1] + (height + 30 - top[1]) * (step / 4) ** 1.15],
      SWAYING,
    ]);
    const flips = Array.from({ length: 9 }, (_, flip) => [
      start + (flip * (landed - start)) / 8,
      [100, kind === 'circles' || flip % 2 === 0 ? 100 : between(8, 30)],
      SWAYING,
    ]);
    const turn = between(200, 700) * (random() < 0.5 ? -1 : 1);
    const hex = colors[Math.floor(random() * colors.length)];
    return layer(
      at + 1,
      `${kind} ${at + 1}`,
      {
        ip: 0,
        op: frames,
        p: moving([[start, [x0, y0], SLOWING], [risen, top, SWAYING], ...falls]),
        s: moving(flips),
        r: moving([
          [start, 0],
          [landed, turn],
        ]),
      },
      { ty: 4, shapes: [group(kind, [shape, line ? stroke(hex, still(line)) : fill(hex)])] },
    );
  });
  return {
    v: '5.5.6',
    fr: 60,
    ip: 0,
    op: frames,
    w: width,
    h: height,
    nm: 'lottie (mobile)',
    ddd: 0,
    assets: [
      { id: 'comp_0', layers: [precomposition(1, '_small-side', 'comp_1', [width, height], { op: frames })] },
      { id: 'comp_1', layers: pieces },
    ],
    layers: [precomposition(1, 'confetti', 'comp_0', [width, height], { op: frames })],
    markers: [],
  };
}

/** Rockets that burst around the middle, where the result stands: thin trails of light that sink, fade and go out. */
function fireworks() {
  const [size, frames, life, count] = [300, 300, 76, 27];
  const random = numbersFrom(11);
  const between = (min, max) => min + random() * (max - min);

  /** A way outwards that the weight of the spark bends down. */
  const way = (angle, length) => {
    const [x, y] = [Math.cos(angle), Math.sin(angle)];
    const sinks = 0.3 * length;
    const points = [
      [5 * x, 5 * y],
      [length * x, length * y + sinks],
    ];
    return {
      c: false,
      v: points.map((point) => point.map(round)),
      i: [[0, 0], [-0.25 * length * x, -0.25 * length * y - 0.6 * sinks].map(round)],
      o: [[0.45 * length * x, 0.45 * length * y].map(round), [0, 0]],
    };
  };

  /** The part of the way between head and tail, which follows some frames later. */
  const trail = (path, hex, { width, light, behind }) =>
    group('trail', [
      { ty: 'sh', ks: still(path) },
      {
        ty: 'tm',
        s: moving([
          [behind, 0, SLOWING],
          [life - 6 + behind / 4, 100],
        ]),
        e: moving([
          [0, 0, SLOWING],
          [life - 10, 100],
        ]),
        o: still(0),
        m: 1,
      },
      {
        ...stroke(hex, still(width)),
        o: moving([
          [life * 0.45, light],
          [life - 4, 0],
        ]),
      },
    ]);

  const bursts = Array.from({ length: 5 }, (_, at) => {
    const [outer, inner] = [colors[(at * 2) % colors.length], colors[(at * 2 + 3) % colors.length]];
    const ring = (rays, length, hex) =>
      Array.from({ length: rays }, (_, ray) => {
        const path = way(((ray + between(-0.25, 0.25)) / rays) * 2 * Math.PI, length * between(0.8, 1.05));
        return [
          trail(path, hex, { width: 0.7, light: 60, behind: 30 }),
          trail(path, hex, { width: 1.1, light: 100, behind: 16 }),
          trail(path, '#FFFFFF', { width: 1.1, light: 90, behind: 4 }),
        ];
      }).flat();
    const glow = group('glow', [
      {
        ty: 'el',
        p: still([0, 0]),
        s: moving([
          [0, [2, 2], SLOWING],
          [8, [14, 14]],
        ]),
      },
      fill('#FFFFFF'),
    ]);
    const flash = moving([
      [0, 80],
      [12, 0],
    ]);
    return {
      id: `comp_${at}`,
      layers: [
        layer(
          1,
          'sparks',
          { op: life, p: [100, 100] },
          { ty: 4, shapes: [...ring(18, 80, outer), ...ring(11, 46, inner)] },
        ),
        layer(2, 'glow', { op: 12, p: [100, 100], o: flash }, { ty: 4, shapes: [glow] }),
      ],
    };
  });

  /** A wide window shows only the middle part of the height, a narrow one only that of the width. */
  const places = [
    [46, 92],
    [262, 84],
    [30, 178],
    [268, 190],
    [84, 40],
    [222, 36],
    [18, 124],
    [284, 140],
    [88, 226],
    [214, 232],
    [150, 12],
    [52, 60],
  ];
  const layers = Array.from({ length: count }, (_, at) => {
    const place = places[at % places.length].map((value) => value + between(-8, 8));
    const start = Math.round((at * (frames - life)) / (count - 1));
    const scale = between(46, 62);
    const where = { ip: start, op: start + life, p: place, a: [100, 100], s: [scale, scale] };
    return precomposition(at + 1, `rocket ${at + 1}`, `comp_${at % bursts.length}`, [200, 200], where);
  });
  return {
    v: '5.5.7',
    fr: 60,
    ip: 0,
    op: frames,
    w: size,
    h: size,
    nm: 'Comp 1',
    ddd: 0,
    assets: bursts,
    layers,
    markers: [],
  };
}

for (const [name, animation] of Object.entries({ confetti: confetti(), fireworks: fireworks() })) {
  writeFileSync(join(project, `webcommon/celebration/assets/${name}.json`), JSON.stringify(animation));
}
