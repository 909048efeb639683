import {
  BackSide,
  BoxGeometry,
  Color,
  Mesh,
  MeshBasicMaterial,
  PMREMGenerator,
  Scene,
  type Texture,
  type WebGLRenderer,
} from 'three';

/** A lamp of the studio: where it hangs, how large it is, and how bright in its colour. */
interface SoftBox {
  at: readonly [number, number, number];
  size: readonly [number, number, number];
  colour: string;
  brightness: number;
}

const softBoxes: readonly SoftBox[] = [
  { at: [0, 9, -4], size: [9, 0.1, 4], colour: '#fff4e0', brightness: 9 },
  { at: [-8, 6, 2], size: [0.1, 5, 6], colour: '#ffe9cf', brightness: 6 },
  { at: [8, 5, -2], size: [0.1, 4, 7], colour: '#dfe8ff', brightness: 5 },
  { at: [0, 4, 9], size: [10, 2.5, 0.1], colour: '#efe6ff', brightness: 2.5 },
];

/** What metal and lacquer reflect: a dark room with a few large lamps, as where products are photographed. */
export function studioLight(renderer: WebGLRenderer): Texture {
  const room = new Scene();
  const walls = new Mesh(new BoxGeometry(20, 20, 20), new MeshBasicMaterial({ color: '#5a5468', side: BackSide }));
  room.add(walls);
  for (const { at, size, colour, brightness } of softBoxes) {
    const lamp = new Mesh(
      new BoxGeometry(...size),
      new MeshBasicMaterial({ color: new Color(colour).multiplyScalar(brightness) }),
    );
    lamp.position.set(...at);
    room.add(lamp);
  }
  const generator = new PMREMGenerator(renderer);
  const { texture } = generator.fromScene(room, 0.03);
  generator.dispose();
  room.traverse((part) => {
    if (!(part instanceof Mesh)) return;
    part.geometry.dispose();
    (part.material as MeshBasicMaterial).dispose();
  });
  return texture;
}
