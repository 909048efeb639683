import {
  BufferGeometry,
  Euler,
  Float32BufferAttribute,
  Matrix4,
  Mesh,
  MeshStandardMaterial,
  type Object3D,
} from 'three';
import { mergeVertices } from 'three/examples/jsm/utils/BufferGeometryUtils.js';
import { type CoinType, coinRotation, coinSpecs } from '../../widgets/coin-counter/index.ts';
import { faces } from './coin-faces.ts';
import { Relief } from './relief.ts';
import { paintFaces, type Rgb } from './surface.ts';

interface Make {
  metal: Rgb;
  /** The metal of the middle, and how far that reaches. */
  core?: { metal: Rgb; radius: number };
  /** The distance of the edge from the middle, at most 1. */
  outline?: (angle: number) => number;
  /** How many grooves the edge has, and where. */
  reeds?: number;
  reeded?: (angle: number) => boolean;
}

const COPPER: Rgb = [205, 122, 84];
const EURO_COPPER: Rgb = [208, 130, 92];
const SILVER: Rgb = [205, 206, 207];
const GOLD: Rgb = [222, 178, 96];
const BRASS: Rgb = [214, 180, 112];

const heptagon = reuleaux(7);

const makes: Readonly<Record<CoinType, Make>> = {
  penny: { metal: COPPER },
  nickel: { metal: [196, 196, 194] },
  dime: { metal: SILVER, reeds: 80 },
  quarter: { metal: SILVER, reeds: 80 },
  half_dollar: { metal: SILVER, reeds: 80 },
  dollar_coin: { metal: BRASS },
  one_euro_cent: { metal: EURO_COPPER },
  two_euro_cent: { metal: EURO_COPPER },
  five_euro_cent: { metal: EURO_COPPER },
  ten_euro_cent: { metal: GOLD, reeds: 40 },
  twenty_euro_cent: { metal: GOLD, outline: (angle) => 1 - (0.035 * Math.max(0, Math.cos(7 * angle) - 0.86)) / 0.14 },
  fifty_euro_cent: { metal: GOLD, reeds: 40 },
  one_euro: {
    metal: GOLD,
    core: { metal: SILVER, radius: 0.7 },
    reeds: 80,
    reeded: (angle) => Math.cos(3 * angle) > 0,
  },
  two_euro: { metal: SILVER, core: { metal: GOLD, radius: 0.72 }, reeds: 80 },
  one_penny_uk: { metal: COPPER },
  two_pence_uk: { metal: COPPER },
  five_pence_uk: { metal: SILVER, reeds: 80 },
  ten_pence_uk: { metal: SILVER, reeds: 80 },
  twenty_pence_uk: { metal: SILVER, outline: heptagon },
  fifty_pence_uk: { metal: SILVER, outline: heptagon },
  one_pound_uk: {
    metal: GOLD,
    core: { metal: SILVER, radius: 0.66 },
    outline: polygon(12),
    reeds: 80,
    reeded: (angle) => Math.cos(6 * angle) > 0,
  },
  two_pounds_uk: { metal: GOLD, core: { metal: SILVER, radius: 0.7 }, reeds: 80 },
};

const PICTURE = 1024;
const ATLAS = 512;
const AROUND = 160;

/** A coin of radius 1, turned so that the widget's own turn brings the wanted side up, with its head upright. */
export function coinModel(type: CoinType): Object3D {
  const make = makes[type];
  const { colour, normals } = paintFaces(
    (['heads', 'tails'] as const).map((side) => ({
      size: PICTURE,
      heights: faceHeights(type, side, make),
      metalAt: (x, y) => (make.core && Math.hypot(x, y) < make.core.radius ? make.core.metal : make.metal),
    })),
    ATLAS,
  );
  const material = new MeshStandardMaterial({ map: colour, normalMap: normals, metalness: 1, roughness: 0.34 });
  material.name = type;
  const { radius, thickness } = coinSpecs[type];
  const mesh = new Mesh(coinGeometry(make, thickness / radius), material);
  mesh.name = type;
  mesh.geometry.applyMatrix4(new Matrix4().makeRotationFromEuler(new Euler(...coinRotation(type, 'heads'))).invert());
  return mesh;
}

function faceHeights(type: CoinType, side: 'heads' | 'tails', { core }: Make): Float32Array {
  const relief = new Relief(PICTURE);
  faces[type][side](relief);
  if (core) {
    relief.stamp(-0.012, 0.006, (context) => {
      context.lineWidth = 0.014;
      context.beginPath();
      context.arc(0, 0, core.radius, 0, 2 * Math.PI);
      context.stroke();
    });
  }
  return relief.worn(0.003);
}

/** The field lies a little deeper than the rim, whose edges are rounded. Height in parts of half the thickness. */
function profile(half: number): [reach: number, height: number][] {
  const bevel = 0.022;
  const field = half - 0.022;
  return [
    [0, field],
    [0.912, field],
    [0.934, half - 0.004],
    [0.946, half],
    [0.97, half],
    [1 - bevel * 0.3, half - bevel * 0.3],
    [1, half - bevel],
  ];
}

function coinGeometry({ outline = () => 1, reeds = 0, reeded = () => true }: Make, half: number): BufferGeometry {
  const positions: number[] = [];
  const normals: number[] = [];
  const uvs: number[] = [];
  const angles = Array.from({ length: AROUND + 1 }, (_, index) => (index / AROUND) * 2 * Math.PI);

  /** A band between two rings; the sides of a coin are the same form, the lower one turned over. */
  const band = (rings: [number, number][][], face: 0 | 1) => {
    const flip = face === 0 ? 1 : -1;
    const push = ([x, y, z]: number[], [nx, ny, nz]: number[]) => {
      positions.push(flip * x!, flip * y!, z!);
      normals.push(flip * nx!, flip * ny!, nz!);
      uvs.push((x! * 0.5 + 0.5 + face) / 2, z! * 0.5 + 0.5);
    };
    for (const [[reachA, heightA], [reachB, heightB]] of rings as [[number, number], [number, number]][]) {
      const slope = Math.hypot(reachB - reachA, heightB - heightA);
      const [out, up] = [(heightA - heightB) / slope, (reachB - reachA) / slope];
      for (let index = 0; index < AROUND; index += 1) {
        const corner = (angle: number, reach: number, height: number) => {
          const edge = outline(angle) * reach;
          return [
            [edge * Math.sin(angle), height, -edge * Math.cos(angle)],
            [out * Math.sin(angle), up, -out * Math.cos(angle)],
          ] as const;
        };
        const [from, to] = [angles[index]!, angles[index + 1]!];
        const quad = [
          corner(from, reachA, heightA),
          corner(to, reachA, heightA),
          corner(to, reachB, heightB),
          corner(from, reachB, heightB),
        ];
        for (const at of [0, 1, 2, 0, 2, 3]) push([...quad[at]![0]], [...quad[at]![1]]);
      }
    }
  };
  const points = profile(half);
  const rings = points.slice(1).map((point, index) => [points[index]!, point]);
  band(rings, 0);
  band(rings, 1);

  // The edge: each groove is a step inwards.
  const top = half - 0.022;
  const pushEdge = (x: number, y: number, z: number, nx: number, nz: number) => {
    positions.push(x, y, z);
    normals.push(nx, 0, nz);
    // A place on the rim, where the picture is plain metal.
    uvs.push(0.25, 0.012);
  };
  for (let index = 0; index < AROUND; index += 1) {
    const at = (step: number) => {
      const angle = angles[step]!;
      const groove = reeds > 0 && reeded(angle) && step % Math.round(AROUND / reeds) === 1 ? 0.016 : 0;
      const edge = outline(angle) - groove;
      return [edge * Math.sin(angle), -edge * Math.cos(angle)] as const;
    };
    const [a, b] = [at(index), at(index + 1)];
    const length = Math.hypot(b[0] - a[0], b[1] - a[1]);
    const normal = [-(b[1] - a[1]) / -length, -(b[0] - a[0]) / length] as const;
    const outward = normal[0] * a[0] + normal[1] * a[1] > 0 ? 1 : -1;
    const [nx, nz] = [normal[0] * outward, normal[1] * outward];
    for (const [point, height] of [
      [a, top],
      [b, top],
      [b, -top],
      [a, top],
      [b, -top],
      [a, -top],
    ] as const) {
      pushEdge(point[0], height, point[1], nx, nz);
    }
  }
  const geometry = new BufferGeometry();
  geometry.setAttribute('position', new Float32BufferAttribute(positions, 3));
  geometry.setAttribute('normal', new Float32BufferAttribute(normals, 3));
  geometry.setAttribute('uv', new Float32BufferAttribute(uvs, 2));
  return mergeVertices(geometry);
}

/** A curve of the same width everywhere, with a corner at the top. */
function reuleaux(corners: number): (angle: number) => number {
  const width = 2 * Math.cos(Math.PI / (2 * corners));
  const side = (2 * Math.PI) / corners;
  return (angle) => {
    // From the middle of a side, whose arc is drawn around the corner across.
    const turn = (((angle + side / 2) % side) + side) % side;
    const offset = turn - side / 2;
    const fromSide = Math.abs(offset) < 1e-9 ? 0 : offset;
    const across = side / 2 - Math.abs(fromSide);
    const reach = -Math.cos(across) + Math.sqrt(Math.cos(across) ** 2 - 1 + width ** 2);
    return Math.min(reach, 0.992);
  };
}

function polygon(corners: number): (angle: number) => number {
  const side = (2 * Math.PI) / corners;
  return (angle) => {
    const turn = ((angle % side) + side) % side;
    return Math.min(Math.cos(side / 2) / Math.cos(turn - side / 2), 0.992);
  };
}
