/** Draws the board of a lesson about the water cycle, as records of the whiteboard engine. Lengths are slide units. */
export function waterCycle() {
  return [
    { kind: 'project', id: 'project', name: 'The water cycle', size: { width: 1920, height: 1080 } },
    { kind: 'slide', id: 'slide', order: 0 },
    ...sea(),
    ...mountains(),
    ...sun(1225, 330),
    ...cloud(690, 330, 1, '#dbe9f8'),
    ...cloud(300, 350, 0.8, '#b8c7db'),
    ...rain(),
    ...arrows(),
    ...texts(),
  ].map((record, index) => ({ slide: 'slide', id: `part-${index}`, order: index, ...record }));
}

const sky = '#3f72af';
const warm = '#e4572e';

/** The bottom of the screen: the land and the sea reach beyond the slide. */
const bottom = 1340;

function sea() {
  const crests = Array.from({ length: 18 }, (_, index) => [690 + index * 100, index % 2 ? 850 : 875]);
  const surface = curve(...crests);
  const wave = (x, y) => line(sky, 5, ...curve([x, y], [x + 28, y - 12], [x + 56, y], [x + 84, y - 12], [x + 112, y]));
  return [
    area('#a9d6f5', [...surface, [2390, bottom], [560, bottom]]),
    line(sky, 7, ...surface),
    wave(930, 950),
    wave(1180, 1010),
    wave(1400, 940),
    wave(1690, 1020),
    wave(1950, 960),
  ];
}

function mountains() {
  const hill = curve([-460, 930], [-330, 800], [-150, 745], [20, 850]);
  const peaks = straight([270, 560], [375, 705], [455, 610], [700, 880], [800, 1060], [1000, bottom]);
  const river = curve([374, 712], [395, 770], [470, 800], [480, 850], [580, 890], [660, 925], [715, 932]);
  return [
    area('#c3dfb0', [...hill, ...peaks, [-460, bottom]]),
    area('#ffffff', [
      [270, 560],
      [334, 648],
      [302, 630],
      [272, 664],
      [244, 626],
      [196, 650],
    ]),
    area('#ffffff', [
      [455, 610],
      [502, 662],
      [474, 654],
      [454, 676],
      [432, 650],
      [420, 651],
    ]),
    line('#4f7f4a', 7, ...straight(hill.at(-1), ...peaks)),
    line('#4f7f4a', 7, ...hill),
    line(sky, 26, ...river),
    line('#a9d6f5', 15, ...river, [750, 938]),
  ];
}

function sun(x, y) {
  const at = (angle, radius) => [x + Math.cos(angle) * radius, y + Math.sin(angle) * radius];
  const angles = Array.from({ length: 13 }, (_, index) => (index / 12) * 2 * Math.PI);
  const disc = curve(...angles.map((angle) => at(angle, 62)));
  const rays = angles.slice(1).map((angle) => line('#f5a623', 8, at(angle, 84), at(angle, 116)));
  return [area('#ffd54a', disc), line('#f5a623', 7, ...disc), ...rays];
}

function cloud(x, y, scale, color) {
  const bumps = [
    [-100, 15, 48, 90, 250],
    [-45, -35, 58, 190, 305],
    [45, -38, 62, 225, 345],
    [108, 14, 49, 280, 450],
  ];
  const outline = bumps.flatMap(([right, down, radius, from, to]) =>
    Array.from({ length: 16 }, (_, index) => {
      const angle = ((from + ((to - from) * index) / 15) * Math.PI) / 180;
      return [x + (right + Math.cos(angle) * radius) * scale, y + (down + Math.sin(angle) * radius) * scale];
    }),
  );
  return [area(color, outline), line('#5b7fa6', 7, ...outline, outline[0])];
}

function rain() {
  const drops = [
    [205, 420],
    [255, 440],
    [305, 420],
    [355, 440],
    [230, 480],
    [330, 480],
  ];
  return drops.map(([x, y]) => line(sky, 6, [x, y], [x - 12, y + 34]));
}

function arrows() {
  return [
    ...arrow(warm, [965, 800], [940, 720], [975, 650], [945, 580], [900, 500]),
    ...arrow(warm, [1060, 800], [1035, 720], [1070, 650], [1040, 580], [1000, 490]),
    ...arrow('#7b4fb5', [540, 250], [480, 225], [420, 240]),
  ];
}

function texts() {
  return [
    text('The water cycle', 92, '#26324d', 500, 50, 800),
    text('evaporation', 50, warm, 1100, 640, 400),
    text('clouds', 50, '#5b7fa6', 615, 410, 300),
    text('rain', 50, sky, 95, 445, 200),
    text('river', 50, '#2f5d8f', 215, 860, 200),
  ];
}

function arrow(color, ...way) {
  const drawn = curve(...way);
  const [[fromX, fromY], [x, y]] = [drawn.at(-4), drawn.at(-1)];
  const angle = Math.atan2(y - fromY, x - fromX);
  const barb = (turn) => [x - Math.cos(angle + turn) * 34, y - Math.sin(angle + turn) * 34];
  return [line(color, 8, ...drawn), line(color, 8, barb(0.5), [x, y], barb(-0.5))];
}

function text(words, size, color, x, y, width) {
  const look = { font: 'FrederickatheGreat', size, color };
  const off = ['isBold', 'isItalics', 'isUnderline', 'isStrikethrough', 'isSuperscript', 'isSubscript'];
  const run = { text: words, look: { ...look, ...Object.fromEntries(off.map((name) => [name, false])) } };
  return {
    kind: 'text',
    text: { paragraphs: [{ runs: [run] }] },
    width,
    height: size * 1.3,
    transform: [1, 0, 0, 1, x, y],
  };
}

function area(color, points) {
  return { kind: 'fill', color, rings: [points.flat()] };
}

/** A line as a pen draws it: slowly, with an even pressure. */
function line(color, thickness, ...points) {
  const samples = points.flatMap(([x, y], index) => [x, y, index * 16, 0.5]);
  return { kind: 'stroke', samples, lineType: 2, color, thickness, hardness: 1, input: 4 };
}

/** Points on straight lines between the given ones, so close that the pen doesn't round the corners. */
function straight(...points) {
  return points.flatMap(([x, y], index) => {
    const [nextX, nextY] = points[index + 1] ?? [x, y];
    return Array.from({ length: 12 }, (_, step) => [x + ((nextX - x) * step) / 12, y + ((nextY - y) * step) / 12]);
  });
}

/** Points on a smooth curve (Catmull-Rom) through the given ones. */
function curve(...points) {
  const steps = 10;
  const at = (index) => points[Math.min(Math.max(index, 0), points.length - 1)];
  const between = (axis, index, t) => {
    const [a, b, c, d] = [-1, 0, 1, 2].map((step) => at(index + step)[axis]);
    return (2 * b + (c - a) * t + (2 * a - 5 * b + 4 * c - d) * t ** 2 + (3 * b - a - 3 * c + d) * t ** 3) / 2;
  };
  const inner = Array.from({ length: (points.length - 1) * steps }, (_, index) =>
    [0, 1].map((axis) => between(axis, Math.floor(index / steps), (index % steps) / steps)),
  );
  return [...inner, points.at(-1)];
}
