/**
 * Draws the nine pictures that a cover can have, and a small one of each for the settings:
 * `node tools/cover-patterns.mjs`. Needs an installed Chromium.
 */
import { readFileSync, writeFileSync } from 'node:fs';
import { join } from 'node:path';
import { chromium } from 'playwright-core';
import { project } from './setup.mjs';

const WIDTH = 3840;
const HEIGHT = 2160;
const out = join(project, 'widgets/overlay/settings/patterns');

/** The same numbers at every run. */
function dice(seed) {
  let state = seed;
  return (low = 0, high = 1) => {
    state = (state + 0x6d2b79f5) | 0;
    let t = Math.imul(state ^ (state >>> 15), 1 | state);
    t = (t + Math.imul(t ^ (t >>> 7), 61 | t)) ^ t;
    return low + (((t ^ (t >>> 14)) >>> 0) / 4294967296) * (high - low);
  };
}

const times = (count, draw) => Array.from({ length: count }, (_, index) => draw(index)).join('');
const ground = (fill) => `<rect width="${WIDTH}" height="${HEIGHT}" fill="${fill}"/>`;
const gradient = (id, stops, direction = 'x1="0" y1="0" x2="0" y2="1"') =>
  `<linearGradient id="${id}" ${direction}>${stops
    .map(
      ([offset, colour, opacity = 1]) => `<stop offset="${offset}" stop-color="${colour}" stop-opacity="${opacity}"/>`,
    )
    .join('')}</linearGradient>`;

/** Places that are scattered evenly: none nearer to another than `distance`, and whole again over the edges. */
function scatter(random, distance) {
  const places = [];
  for (let misses = 0; misses < 4000; ) {
    const place = [random(0, WIDTH), random(0, HEIGHT)];
    const near = ([x, y]) => Math.hypot(x - place[0], y - place[1]) < distance;
    if (places.some(near)) misses += 1;
    else places.push(place);
  }
  return places;
}

function diagonalLines() {
  const step = 120;
  const line = (index) => {
    const x = index * step - HEIGHT;
    return `<path d="M${x} ${HEIGHT}L${x + HEIGHT} 0" stroke="#dddbe3" stroke-width="42"/>`;
  };
  return ground('#f2f2f2') + times(Math.ceil((WIDTH + HEIGHT) / step) + 1, line);
}

function terrazzo() {
  const random = dice(7);
  const colours = ['#7d3f98', '#eb5f61', '#00a49a', '#f2b84b', '#3c85e2', '#c3beCC'];
  const chip = ([x, y], index) => {
    const size = random(26, 78);
    const corners = Math.round(random(4, 6));
    const points = Array.from({ length: corners }, (_, corner) => {
      const angle = ((corner + random(-0.25, 0.25)) / corners) * 2 * Math.PI;
      const reach = size * random(0.7, 1.15);
      return `${(x + reach * Math.cos(angle)).toFixed(1)},${(y + reach * Math.sin(angle)).toFixed(1)}`;
    });
    const colour = colours[index % colours.length];
    return `<polygon points="${points.join(' ')}" fill="${colour}" stroke="${colour}" stroke-width="16" stroke-linejoin="round"/>`;
  };
  return ground('#fbf7f1') + scatter(random, 190).map(chip).join('');
}

function waves() {
  const radius = 270;
  const rings = [
    [1, '#0b7f86'],
    [0.8, '#d7f0ec'],
    [0.72, '#12979a'],
    [0.5, '#d7f0ec'],
    [0.42, '#3bb8b2'],
    [0.2, '#d7f0ec'],
  ];
  const rows = Math.ceil((HEIGHT + radius) / (radius / 2)) + 2;
  const scale = (x, y) =>
    rings.map(([share, colour]) => `<circle cx="${x}" cy="${y}" r="${radius * share}" fill="${colour}"/>`).join('');
  return (
    ground('#0b7f86') +
    times(rows, (row) =>
      times(Math.ceil(WIDTH / (2 * radius)) + 2, (column) =>
        scale(column * 2 * radius + (row % 2 ? radius : 0), (row * radius) / 2),
      ),
    )
  );
}

function sunnyDots() {
  const step = 160;
  const dot = (column, row) => {
    const x = column * step + (row % 2 ? step / 2 : 0);
    const y = row * step * 0.87;
    const share = (x / WIDTH + y / HEIGHT) / 2;
    return `<circle cx="${x}" cy="${y}" r="${(10 + 54 * share).toFixed(1)}" fill="#fff" fill-opacity=".85"/>`;
  };
  return (
    `<defs>${gradient(
      'sun',
      [
        [0, '#f9d548'],
        [1, '#fe8968'],
      ],
      'x1="0" y1="0" x2="1" y2="1"',
    )}</defs>` +
    ground('url(#sun)') +
    times(Math.ceil(HEIGHT / (step * 0.87)) + 1, (row) =>
      times(Math.ceil(WIDTH / step) + 1, (column) => dot(column, row)),
    )
  );
}

function hills() {
  const random = dice(21);
  const colours = ['#f3b6a4', '#d98fa5', '#a871a6', '#74589a', '#493f7d', '#2b2a58'];
  const hill = (colour, index) => {
    const base = 1050 + index * 190;
    const phases = [random(0, 6), random(0, 6), random(0, 6)];
    const height = (x) =>
      base -
      150 * Math.sin(x / 620 + phases[0]) -
      70 * Math.sin(x / 260 + phases[1]) -
      18 * Math.sin(x / 90 + phases[2]);
    const ridge = Array.from({ length: 193 }, (_, step) => `L${step * 20} ${height(step * 20).toFixed(1)}`);
    return `<path d="M0 ${HEIGHT}${ridge.join('')}L${WIDTH} ${HEIGHT}Z" fill="${colour}"/>`;
  };
  return (
    `<defs>${gradient('dusk', [
      [0, '#5f7fc4'],
      [0.35, '#f0b7a8'],
      [0.6, '#fde3b4'],
    ])}</defs>` +
    ground('url(#dusk)') +
    '<circle cx="2760" cy="800" r="330" fill="#fff3d0" fill-opacity=".35"/><circle cx="2760" cy="800" r="210" fill="#fff6dd"/>' +
    colours.map(hill).join('')
  );
}

function nightSky() {
  const random = dice(4);
  const star = () => {
    const [x, y, size] = [random(0, WIDTH), random(0, HEIGHT), random() ** 4 * 9 + 2];
    return `<circle cx="${x.toFixed(1)}" cy="${y.toFixed(1)}" r="${size.toFixed(1)}" fill="#fff" fill-opacity="${random(0.35, 1).toFixed(2)}"/>`;
  };
  const sparkle = ([x, y]) => {
    const size = random(26, 62);
    const inner = size * 0.14;
    const points = Array.from({ length: 8 }, (_, index) => {
      const reach = index % 2 ? inner : size;
      const angle = (index * Math.PI) / 4;
      return `${(x + reach * Math.cos(angle)).toFixed(1)},${(y + reach * Math.sin(angle)).toFixed(1)}`;
    });
    return `<polygon points="${points.join(' ')}" fill="#ffe9a8"/>`;
  };
  return (
    `<defs>${gradient('night', [
      [0, '#14122f'],
      [0.6, '#33205c'],
      [1, '#6b3a86'],
    ])}<mask id="crescent"><rect width="${WIDTH}" height="${HEIGHT}" fill="#fff"/><circle cx="3195" cy="405" r="215" fill="#000"/></mask></defs>` +
    ground('url(#night)') +
    times(620, star) +
    scatter(random, 620).map(sparkle).join('') +
    '<circle cx="3080" cy="480" r="240" fill="#ffe9a8" mask="url(#crescent)"/>'
  );
}

function honeycomb() {
  const random = dice(12);
  const size = 132;
  const colours = ['#ffc94d', '#ffbb33', '#f7a823', '#ffd772', '#f29b1d'];
  const cell = (column, row) => {
    const x = column * size * Math.sqrt(3) + (row % 2 ? (size * Math.sqrt(3)) / 2 : 0);
    const y = row * size * 1.5;
    const points = Array.from({ length: 6 }, (_, corner) => {
      const angle = ((corner + 0.5) * Math.PI) / 3;
      return `${(x + (size - 12) * Math.cos(angle)).toFixed(1)},${(y + (size - 12) * Math.sin(angle)).toFixed(1)}`;
    });
    const colour = colours[Math.floor(random(0, colours.length))];
    return `<polygon points="${points.join(' ')}" fill="${colour}" stroke="${colour}" stroke-width="10" stroke-linejoin="round"/>`;
  };
  return (
    ground('#fff1cf') +
    times(Math.ceil(HEIGHT / (size * 1.5)) + 2, (row) =>
      times(Math.ceil(WIDTH / (size * Math.sqrt(3))) + 2, (column) => cell(column, row)),
    )
  );
}

function classroom() {
  const random = dice(31);
  const icons = ['pencil', 'ruler', 'book-open-variant', 'school', 'flask', 'palette', 'earth', 'calculator-variant'];
  const more = ['music-note', 'rocket-launch', 'lightbulb', 'puzzle', 'atom', 'telescope', 'abacus', 'leaf'];
  const colours = ['#9fd0c8', '#f4f1e4', '#f7c873', '#f2a08f'];
  const paths = [...icons, ...more].map(
    (name) => /<path[^>]*>/.exec(readFileSync(join(project, `node_modules/@mdi/svg/svg/${name}.svg`), 'utf8'))[0],
  );
  const sign = ([x, y], index) => {
    const scale = random(6.5, 8.5);
    const turn = random(-28, 28).toFixed(0);
    const colour = colours[Math.floor(random(0, colours.length))];
    return `<g transform="translate(${x.toFixed(0)} ${y.toFixed(0)}) rotate(${turn}) scale(${scale.toFixed(2)}) translate(-12 -12)" fill="${colour}" fill-opacity=".9">${paths[(index * 7) % paths.length]}</g>`;
  };
  return ground('#23564f') + scatter(random, 305).map(sign).join('');
}

function curtain() {
  const random = dice(2);
  const folds = [];
  for (let x = -40; x < WIDTH; ) {
    const width = random(120, 210);
    folds.push(`<rect x="${x.toFixed(1)}" width="${(width + 1).toFixed(1)}" height="${HEIGHT}" fill="url(#fold)"/>`);
    x += width;
  }
  const across = 'x1="0" y1="0" x2="1" y2="0"';
  const fold = [
    [0, '#4f0d1d'],
    [0.22, '#8f1a33'],
    [0.5, '#c72f4c'],
    [0.62, '#d6455f'],
    [0.82, '#9a1d37'],
    [1, '#4f0d1d'],
  ];
  const light = [
    [0, '#000', 0.35],
    [0.18, '#000', 0],
    [0.8, '#000', 0],
    [1, '#000', 0.45],
  ];
  return `<defs>${gradient('fold', fold, across)}${gradient('light', light)}</defs>${folds.join('')}${ground('url(#light)')}`;
}

/** Each with how much nearer its small picture looks, so that something is to be seen there. */
const pictures = [
  [diagonalLines, 3],
  [terrazzo, 2.6],
  [waves, 2.6],
  [sunnyDots, 2.2],
  [hills, 1],
  [nightSky, 1.7],
  [honeycomb, 2.6],
  [classroom, 3],
  [curtain, 2],
];

const browser = await chromium.launch({ executablePath: process.env.TESSARO_BROWSER ?? '/usr/bin/chromium' });
const page = await browser.newPage();
for (const [index, [draw, nearness]] of pictures.entries()) {
  const svg = `<svg xmlns="http://www.w3.org/2000/svg" width="${WIDTH}" height="${HEIGHT}" viewBox="0 0 ${WIDTH} ${HEIGHT}">${draw()}</svg>`;
  for (const [name, width, zoom] of [
    ['3840', WIDTH, 1],
    ['thumb', 240, nearness],
  ]) {
    const address = await page.evaluate(render, { svg, width, height: (width * HEIGHT) / WIDTH, zoom });
    const file = join(out, `pattern-${index + 1}-${name}.webp`);
    writeFileSync(file, Buffer.from(address.split(',')[1], 'base64'));
  }
}
await browser.close();

/** Runs in the page. */
async function render({ svg, width, height, zoom }) {
  const image = new Image();
  image.src = URL.createObjectURL(new Blob([svg], { type: 'image/svg+xml' }));
  await image.decode();
  const canvas = Object.assign(document.createElement('canvas'), { width, height });
  const context = canvas.getContext('2d');
  context.imageSmoothingQuality = 'high';
  // From the upper right, where the moon is.
  context.drawImage(image, width * (1 - zoom), 0, width * zoom, height * zoom);
  return canvas.toDataURL('image/webp', 0.86);
}
