import { BufferGeometry, Float32BufferAttribute } from 'three';

/** The distance of the edge from the middle, at most 1; the angle runs clockwise from the top. */
export type Outline = (angle: number) => number;

export interface CoinShape {
  /** From the middle to a face, where the coin has a radius of 1. */
  half: number;
  outline: Outline;
  /** Where the edge has grooves. */
  isReeded: (angle: number) => boolean;
}

/** Each costs time in every frame; these are just enough to look round on a large screen. */
const AROUND = 72;
const GROOVES = 72;
const GROOVE_DEPTH = 0.018;

/** How the surface runs from the field over the rim to the edge: distance, depth below the rim, and where it looks. */
const rim: readonly [reach: number, depth: number, lean: number][] = [
  [0.912, 0.024, 0],
  [0.94, 0.001, -0.35],
  [0.968, 0, 0.1],
  [1, 0.024, 0.9],
];

/** Heads look up. The picture has both faces side by side; its border is plain metal. */
export function coinGeometry({ half, outline, isReeded }: CoinShape): BufferGeometry {
  const positions: number[] = [];
  const normals: number[] = [];
  const uvs: number[] = [];
  const indices: number[] = [];

  const ring = (face: 0 | 1, reach: number, height: number, lean: number): number[] =>
    turns(AROUND).map((angle) => {
      const edge = reach * (reach < 0.92 ? Math.min(outline(angle) * 1.02, 1) : outline(angle));
      const [x, z] = [edge * Math.sin(angle), -edge * Math.cos(angle)];
      const [out, up] = [Math.sin(lean), Math.cos(lean)];
      // The lower face is the same form, turned over about the upright axis of the picture.
      const side = face === 0 ? 1 : -1;
      positions.push(side * x, side * height, z);
      normals.push(side * out * Math.sin(angle), side * up, -out * Math.cos(angle));
      uvs.push((x / 2 + 0.5 + face) / 2, z / 2 + 0.5);
      return positions.length / 3 - 1;
    });

  for (const face of [0, 1] as const) {
    const [[reach, depth]] = rim as [(typeof rim)[number]];
    fillPolygon(indices, ring(face, reach, half - depth, 0));
    const rings = rim.map(([reach, depth, lean]) => ring(face, reach, half - depth, lean));
    for (const [index, outer] of rings.slice(1).entries()) {
      for (const step of outer.keys()) {
        const next = (step + 1) % AROUND;
        const [a, b] = [rings[index]![step]!, rings[index]![next]!];
        indices.push(a, b, outer[next]!, a, outer[next]!, outer[step]!);
      }
    }
  }

  const top = half - rim.at(-1)![1];
  const edge = turns(2 * GROOVES).map((angle, step) => {
    const reach = outline(angle) - (isReeded(angle) && step % 2 ? GROOVE_DEPTH : 0);
    return [reach * Math.sin(angle), -reach * Math.cos(angle)] as const;
  });
  for (const [step, [x, z]] of edge.entries()) {
    const [nextX, nextZ] = edge[(step + 1) % edge.length]!;
    const length = Math.hypot(nextX - x, nextZ - z);
    const first = positions.length / 3;
    positions.push(x, top, z, nextX, top, nextZ, nextX, -top, nextZ, x, -top, z);
    for (let corner = 0; corner < 4; corner += 1) {
      normals.push(-(z - nextZ) / length, 0, (x - nextX) / length);
      uvs.push(0.25, 0.01);
    }
    indices.push(first, first + 1, first + 2, first, first + 2, first + 3);
  }

  const geometry = new BufferGeometry();
  geometry.setAttribute('position', new Float32BufferAttribute(positions, 3));
  geometry.setAttribute('normal', new Float32BufferAttribute(normals, 3));
  geometry.setAttribute('uv', new Float32BufferAttribute(uvs, 2));
  geometry.setIndex(indices);
  return geometry;
}

export const round: Outline = () => 1;

/** A curve that is as wide in every direction, with a corner at the top. */
export function reuleaux(corners: number): Outline {
  const side = (2 * Math.PI) / corners;
  const width = 2 * Math.cos(side / 4);
  return (angle) => {
    // Each side is an arc round the corner across.
    const across = Math.cos((angle % side) - side / 2);
    return Math.min(Math.sqrt(across ** 2 - 1 + width ** 2) - across, 0.992);
  };
}

export function polygon(corners: number): Outline {
  const side = (2 * Math.PI) / corners;
  return (angle) => Math.min(Math.cos(side / 2) / Math.cos((angle % side) - side / 2), 0.992);
}

/** Round, with narrow dents. */
export function dented(dents: number): Outline {
  return (angle) => 1 - (0.024 * Math.max(0, Math.cos(dents * angle) - 0.86)) / 0.14;
}

function turns(count: number): number[] {
  return Array.from({ length: count }, (_, step) => (step / count) * 2 * Math.PI);
}

/** In large triangles: narrow ones are dear to draw. */
function fillPolygon(indices: number[], corners: readonly number[]): void {
  const cut = (from: number, to: number) => {
    if (to - from < 2) return;
    const middle = (from + to) >> 1;
    indices.push(corners[from]!, corners[to % corners.length]!, corners[middle]!);
    cut(from, middle);
    cut(middle, to);
  };
  cut(0, corners.length);
}
