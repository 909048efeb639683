import { CanvasTexture, LinearSRGBColorSpace, SRGBColorSpace, type Texture } from 'three';
import { blurred } from './relief.ts';

export type Rgb = readonly [red: number, green: number, blue: number];

/** A face of a coin: its relief, and the metal at each distance from the centre. */
export interface FaceSurface {
  size: number;
  heights: Float32Array;
  metalAt: (x: number, y: number) => Rgb;
}

/** The faces side by side in two pictures: the colour, with dirt in the corners of the relief, and the normals. */
export function paintFaces(faces: readonly FaceSurface[], size: number): { colour: Texture; normals: Texture } {
  const colour = new OffscreenCanvas(size * faces.length, size);
  const normals = new OffscreenCanvas(size * faces.length, size);
  for (const [index, face] of faces.entries()) {
    const pictures = paintFace(face);
    for (const [target, picture] of [
      [colour, pictures.colour],
      [normals, pictures.normals],
    ] as const) {
      const context = target.getContext('2d')!;
      context.imageSmoothingQuality = 'high';
      context.drawImage(picture, index * size, 0, size, size);
    }
  }
  return { colour: texture(colour, SRGBColorSpace), normals: texture(normals, LinearSRGBColorSpace) };
}

function paintFace({ size, heights, metalAt }: FaceSurface) {
  const colour = new ImageData(size, size);
  const normals = new ImageData(size, size);
  const around = blurred(heights, size, Math.round(size / 90));
  const wide = blurred(heights, size, Math.round(size / 30));
  const height = (x: number, y: number) =>
    heights[Math.min(Math.max(y, 0), size - 1) * size + Math.min(Math.max(x, 0), size - 1)]!;
  for (let y = 0; y < size; y += 1) {
    for (let x = 0; x < size; x += 1) {
      const index = y * size + x;
      const slopeX = ((height(x + 1, y) - height(x - 1, y)) * size) / 4;
      const slopeY = ((height(x, y + 1) - height(x, y - 1)) * size) / 4;
      const length = Math.hypot(slopeX, slopeY, 1);
      normals.data.set([half(-slopeX / length), half(slopeY / length), half(1 / length), 255], index * 4);
      // Hollows are darker, as if dirty, and edges lighter, as if worn.
      const hollow = 14 * (heights[index]! - around[index]!) + 7 * (heights[index]! - wide[index]!);
      const light = Math.min(Math.max(0.93 + hollow, 0.42), 1.12);
      const metal = metalAt((2 * (x + 0.5)) / size - 1, (2 * (y + 0.5)) / size - 1);
      colour.data.set([...metal.map((channel) => Math.min(channel * light, 255)), 255], index * 4);
    }
  }
  return { colour: canvasOf(colour), normals: canvasOf(normals) };
}

function half(value: number): number {
  return Math.round((value * 0.5 + 0.5) * 255);
}

function canvasOf(picture: ImageData): OffscreenCanvas {
  const canvas = new OffscreenCanvas(picture.width, picture.height);
  canvas.getContext('2d')!.putImageData(picture, 0, 0);
  return canvas;
}

function texture(canvas: OffscreenCanvas, colorSpace: string): Texture {
  const texture = new CanvasTexture(canvas);
  texture.colorSpace = colorSpace;
  texture.userData.mimeType = 'image/webp';
  texture.flipY = false;
  return texture;
}
