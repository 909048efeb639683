import {
  type BufferGeometry,
  CircleGeometry,
  Euler,
  Group,
  Matrix4,
  Mesh,
  MeshPhysicalMaterial,
  MeshStandardMaterial,
  type Object3D,
  Vector3,
} from 'three';
import { RoundedBoxGeometry } from 'three/examples/jsm/geometries/RoundedBoxGeometry.js';
import { mergeGeometries } from 'three/examples/jsm/utils/BufferGeometryUtils.js';

const PIP = 0.175;
const OFFSET = 0.48;

type Spot = readonly [x: number, y: number];
const corners: readonly Spot[] = [
  [-1, 1],
  [1, -1],
  [1, 1],
  [-1, -1],
];
const spots: Readonly<Record<number, readonly Spot[]>> = {
  1: [[0, 0]],
  2: corners.slice(0, 2),
  3: [[0, 0], ...corners.slice(0, 2)],
  4: corners,
  5: [[0, 0], ...corners],
  6: [...corners, [-1, 0], [1, 0]],
};

/** How a face that looks up the z axis is turned to each side. Opposite sides add up to seven. */
const sides: readonly [value: number, turn: Euler][] = [
  [5, new Euler(-Math.PI / 2, 0, 0)],
  [2, new Euler(Math.PI / 2, 0, 0)],
  [6, new Euler(0, 0, 0)],
  [1, new Euler(0, Math.PI, 0)],
  [4, new Euler(0, Math.PI / 2, 0)],
  [3, new Euler(0, -Math.PI / 2, 0)],
];

/**
 * A die with edges of length 2. The widget replaces its colours, and recognises the dots by their red. With more gloss,
 * lamps would whiten it.
 */
export function dieModel(): Object3D {
  const body = new Mesh(
    new RoundedBoxGeometry(2, 2, 2, 3, 0.32),
    new MeshPhysicalMaterial({ color: '#f4f1ea', roughness: 0.24, metalness: 0, specularIntensity: 0.4 }),
  );
  const pips = sides.flatMap(([value, turn]) =>
    spots[value]!.map(([x, y]) => {
      const place = new Matrix4().makeTranslation(x * OFFSET, y * OFFSET, 1.002);
      return hollow().applyMatrix4(place).applyMatrix4(new Matrix4().makeRotationFromEuler(turn));
    }),
  );
  const ink = new Mesh(
    mergeGeometries(pips),
    new MeshStandardMaterial({ color: '#d0202a', roughness: 0.62, metalness: 0 }),
  );
  body.name = 'body';
  ink.name = 'pips';
  return new Group().add(body, ink);
}

/** A flat disc whose normals lean inwards: light falls on it as into a bowl. */
function hollow(): BufferGeometry {
  const disc = new CircleGeometry(PIP, 16);
  const { position, normal } = disc.attributes;
  for (let index = 0; index < position!.count; index += 1) {
    const lean = new Vector3(-position!.getX(index) / PIP, -position!.getY(index) / PIP, 0).multiplyScalar(0.9);
    const { x, y, z } = lean.add(new Vector3(0, 0, 1)).normalize();
    normal!.setXYZ(index, x, y, z);
  }
  return disc;
}
