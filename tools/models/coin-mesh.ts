/*
 * Turns a coin type into a finished mesh. The faces are drawn as height maps, which paintFaces
 * makes into a colour and a normal map, while coinGeometry gives the solid form. The table `makes`
 * supplies metals and edge, and the widget's own specs supply size and rotation. The same outline
 * shapes the solid and the shadow drawn on its faces, so the two agree.
 */
import { Euler, Matrix4, Mesh, MeshStandardMaterial, type Object3D } from 'three';
import { type CoinType, coinRotation, coinSpecs } from '../../widgets/coin-counter/index.ts';
import { faces } from './coin-faces.ts';
import { coinGeometry, dented, type Outline, polygon, reuleaux, round } from './coin-geometry.ts';
import { Relief } from './relief.ts';
import { paintFaces, type Rgb } from './surface.ts';

/**
 * Without an outline the coin is round, without `reeded` its edge is smooth, and without a core it
 * is of one metal.
 */
interface Make {
  metal: Rgb;
  /** The metal of the middle, and how far that reaches. */
  core?: { metal: Rgb; radius: number };
  outline?: Outline;
  /** Where the edge has grooves. */
  reeded?: (angle: number) => boolean;
}

const COPPER: Rgb = [205, 122, 84];
const EURO_COPPER: Rgb = [208, 130, 92];
const SILVER: Rgb = [205, 206, 207];
const NICKEL: Rgb = [196, 196, 194];
const GOLD: Rgb = [222, 178, 96];
const BRASS: Rgb = [214, 180, 112];

const everywhere = () => true;
const nowhere = () => false;

const makes: Readonly<Record<CoinType, Make>> = {
  penny: { metal: COPPER },
  nickel: { metal: NICKEL },
  dime: { metal: SILVER, reeded: everywhere },
  quarter: { metal: SILVER, reeded: everywhere },
  half_dollar: { metal: SILVER, reeded: everywhere },
  dollar_coin: { metal: BRASS },
  one_euro_cent: { metal: EURO_COPPER },
  two_euro_cent: { metal: EURO_COPPER },
  five_euro_cent: { metal: EURO_COPPER },
  ten_euro_cent: { metal: GOLD, reeded: everywhere },
  twenty_euro_cent: { metal: GOLD, outline: dented(7) },
  fifty_euro_cent: { metal: GOLD, reeded: everywhere },
  one_euro: { metal: GOLD, core: { metal: SILVER, radius: 0.7 }, reeded: (angle) => Math.cos(3 * angle) > 0 },
  two_euro: { metal: SILVER, core: { metal: GOLD, radius: 0.72 }, reeded: everywhere },
  one_penny_uk: { metal: COPPER },
  two_pence_uk: { metal: COPPER },
  five_pence_uk: { metal: SILVER, reeded: everywhere },
  ten_pence_uk: { metal: SILVER, reeded: everywhere },
  twenty_pence_uk: { metal: SILVER, outline: reuleaux(7) },
  fifty_pence_uk: { metal: SILVER, outline: reuleaux(7) },
  one_pound_uk: {
    metal: GOLD,
    core: { metal: SILVER, radius: 0.66 },
    outline: polygon(12),
    // Six grooved and six smooth stretches of 30 degrees each take turns. The first is centred on
    // the corner at the top, so they change in the middle of a side.
    reeded: (angle) => Math.cos(6 * angle) > 0,
  },
  two_pounds_uk: { metal: GOLD, core: { metal: SILVER, radius: 0.7 }, reeded: everywhere },
};

/**
 * Given both to Relief and, beside its heights, to paintFaces, which must agree on it.
 */
const PICTURE = 1024;
const ATLAS = 512;

/** A coin of radius 1, turned so that the widget's own turn brings the wanted side up, with its head upright. */
export function coinModel(type: CoinType): Object3D {
  const make = makes[type];
  // Heads must come first: the geometry maps its upper face to the left half of the picture.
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
  const { outline = round, reeded: isReeded = nowhere } = make;
  const mesh = new Mesh(coinGeometry({ half: thickness / radius, outline, isReeded }), material);
  mesh.name = type;
  // The inverse turn is built into the vertices, so the widget's rotation for heads cancels it and
  // leaves that face up.
  mesh.geometry.applyMatrix4(new Matrix4().makeRotationFromEuler(new Euler(...coinRotation(type, 'heads'))).invert());
  return mesh;
}

function faceHeights(type: CoinType, side: 'heads' | 'tails', { core, outline = round }: Make): Float32Array {
  const relief = new Relief(PICTURE);
  faces[type][side](relief);
  // A fine shadow where the field meets the rim.
  relief.stamp(-0.014, 0.008, (context) => {
    // The line covers 0.908 to 0.928 of the outline, over the start of the rim at 0.912. One point
    // per degree lets it follow corners and dents.
    context.lineWidth = 0.02;
    context.beginPath();
    for (let degree = 0; degree < 360; degree += 1) {
      const angle = (degree * Math.PI) / 180;
      const reach = 0.918 * outline(angle);
      context.lineTo(reach * Math.sin(angle), -reach * Math.cos(angle));
    }
    context.closePath();
    context.stroke();
  });
  // A groove along the seam, at the very radius where metalAt changes metal.
  if (core) {
    relief.stamp(-0.012, 0.006, (context) => {
      context.lineWidth = 0.014;
      context.beginPath();
      context.arc(0, 0, core.radius, 0, 2 * Math.PI);
      context.stroke();
    });
  }
  // Comes last, so that the wear takes in the shadow and the seam too.
  return relief.worn(0.003);
}
