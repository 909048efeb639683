import { useLayoutEffect, useMemo } from 'react';
import {
  CanvasTexture,
  Color,
  Float32BufferAttribute,
  MeshBasicMaterial,
  RepeatWrapping,
  RingGeometry,
  SRGBColorSpace,
} from 'three';

export interface FeltProps {
  /** Distance from the centre at which the felt has faded into the background. */
  radius: number;
  /** Moves the felt towards the viewer, because the camera shows more of the far side. */
  shift?: number;
}

/**
 * A round felt below a lamp. It is brightest in the centre and fades out at its edge. It lies just below the ground.
 */
export function Felt({ radius, shift = 0 }: FeltProps) {
  const geometry = useMemo(() => clothGeometry(radius), [radius]);
  const material = useMemo(() => {
    const map = fibres();
    map.repeat.set(radius, radius);
    return new MeshBasicMaterial({
      color: new Color('#54417e'),
      map,
      vertexColors: true,
      transparent: true,
      toneMapped: false,
    });
  }, [radius]);
  useLayoutEffect(
    () => () => {
      geometry.dispose();
      material.map?.dispose();
      material.dispose();
    },
    [geometry, material],
  );
  return <mesh geometry={geometry} material={material} rotation={[-Math.PI / 2, 0, 0]} position={[0, -0.01, shift]} />;
}

function clothGeometry(radius: number): RingGeometry {
  const geometry = new RingGeometry(0, radius, 64, 16);
  const { position } = geometry.attributes;
  const colours: number[] = [];
  for (let index = 0; index < position!.count; index += 1) {
    const share = Math.hypot(position!.getX(index), position!.getY(index)) / radius;
    const light = 1.12 - 0.35 * share ** 2;
    colours.push(light, light, light, 1 - smoothStep(0.55, 1, share));
  }
  geometry.setAttribute('color', new Float32BufferAttribute(colours, 4));
  return geometry;
}

function smoothStep(from: number, to: number, value: number): number {
  const share = Math.min(Math.max((value - from) / (to - from), 0), 1);
  return share * share * (3 - 2 * share);
}

const TILE = 256;

/** Texture of short hairs in all directions. They wrap around the edges, so that the tiles show no seam. */
function fibres(): CanvasTexture {
  const canvas = document.createElement('canvas');
  canvas.width = TILE;
  canvas.height = TILE;
  const context = canvas.getContext('2d')!;
  context.fillStyle = '#d0d0d0';
  context.fillRect(0, 0, TILE, TILE);
  context.lineWidth = 1;
  for (let hair = 0; hair < 5200; hair += 1) {
    const [x, y, angle] = [Math.random() * TILE, Math.random() * TILE, Math.random() * Math.PI];
    const length = 3 + Math.random() * 7;
    const [dx, dy] = [length * Math.cos(angle), length * Math.sin(angle)];
    context.strokeStyle = hair % 2 ? 'rgb(255 255 255 / 16%)' : 'rgb(40 40 40 / 14%)';
    context.beginPath();
    for (const [left, top] of [
      [0, 0],
      [x + dx > TILE || x + dx < 0 ? -Math.sign(dx) * TILE : 0, y + dy > TILE ? -TILE : 0],
    ] as const) {
      context.moveTo(x + left, y + top);
      context.lineTo(x + dx + left, y + dy + top);
    }
    context.stroke();
  }
  const texture = new CanvasTexture(canvas);
  texture.colorSpace = SRGBColorSpace;
  texture.wrapS = RepeatWrapping;
  texture.wrapT = RepeatWrapping;
  texture.anisotropy = 8;
  return texture;
}
