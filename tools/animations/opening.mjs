import { writeFileSync } from 'node:fs';

/**
 * Draws the animation of a board that is being opened: a line is written on it, again and again. Writes
 * `pages/covers/opening.json`, which is committed.
 */
const FRAMES = 94;
const ease = { i: { x: [0.4], y: [1] }, o: { x: [0.4], y: [0] } };

/** A value that changes over time: pairs of frame and value. */
const animated = (...keys) => ({ a: 1, k: keys.map(([t, value]) => ({ t, s: [value], ...ease })) });
const fixed = (k) => ({ a: 0, k });

const still = { o: fixed(100), r: fixed(0), p: fixed([0, 0, 0]), a: fixed([0, 0, 0]), s: fixed([100, 100, 100]) };
const group = (...items) => ({
  ty: 'gr',
  it: [...items, { ty: 'tr', p: fixed([0, 0]), a: fixed([0, 0]), s: fixed([100, 100]), r: fixed(0), o: fixed(100) }],
});
const line = (width) => ({ ty: 'st', c: fixed([1, 1, 1, 1]), o: fixed(100), w: fixed(width), lc: 2, lj: 2 });

const layer = (ind, nm, ks, ...shapes) => ({
  ddd: 0,
  ind,
  ty: 4,
  nm,
  sr: 1,
  ks: { ...still, ...ks },
  ao: 0,
  shapes,
  ip: 0,
  op: FRAMES,
  st: 0,
  bm: 0,
});

const frame = layer(
  3,
  'board',
  {},
  group({ ty: 'rc', d: 1, s: fixed([62, 40]), p: fixed([45.5, 24]), r: fixed(5) }, line(2.5)),
);

const feet = layer(
  2,
  'feet',
  {},
  group(
    path([
      [36, 44],
      [31, 56],
    ]),
    line(2.5),
  ),
  group(
    path([
      [55, 44],
      [60, 56],
    ]),
    line(2.5),
  ),
);

const written = layer(
  1,
  'writing',
  { o: animated([0, 100], [78, 100], [92, 0]) },
  group(
    path(
      [
        [24, 30],
        [36, 17],
        [38, 31],
        [52, 17],
        [54, 30],
        [67, 19],
      ],
      [
        [4, -8],
        [-3, 5],
        [5, -4],
        [-3, 5],
        [4, -2],
        [0, 0],
      ],
      [
        [0, 0],
        [-6, 2],
        [-5, 4],
        [-6, 2],
        [-5, 4],
        [-4, 3],
      ],
    ),
    { ty: 'tm', s: fixed(0), e: animated([6, 0], [58, 100]), o: fixed(0), m: 1 },
    line(3),
  ),
);

function path(v, o = v.map(() => [0, 0]), i = v.map(() => [0, 0])) {
  return { ty: 'sh', ks: fixed({ i, o, v, c: false }) };
}

const animation = {
  v: '5.9.0',
  fr: 29.97,
  ip: 0,
  op: FRAMES,
  w: 91,
  h: 59,
  nm: 'opening',
  ddd: 0,
  assets: [{ id: 'drawing', nm: 'drawing', fr: 29.97, layers: [written, feet, frame] }],
  layers: [
    {
      ddd: 0,
      ind: 1,
      ty: 0,
      nm: 'drawing',
      refId: 'drawing',
      sr: 1,
      ks: still,
      ao: 0,
      w: 91,
      h: 59,
      ip: 0,
      op: FRAMES,
      st: 0,
      bm: 0,
    },
  ],
  markers: [],
};

writeFileSync(new URL('../../pages/covers/opening.json', import.meta.url), `${JSON.stringify(animation)}\n`);
