import { Canvas, type CanvasProps, useThree } from '@react-three/fiber';
import { Suspense, useLayoutEffect } from 'react';
import type { Object3D } from 'three';

/** The colour of every scene and of the page around it, so that no edge shows. */
export const SCENE_BACKGROUND = '#282037';

/** "always" draws every display frame; "demand" draws when something asks for it. */
export type FrameLoop = 'always' | 'demand';

export interface SceneCanvasProps extends Pick<CanvasProps, 'children' | 'aria-describedby'> {
  frameloop: FrameLoop;
  cameraPosition: [x: number, y: number, z: number];
}

/** Pixels of a resting picture for each one of the page. */
export function finestRatio(): number {
  return Math.min(Math.max(devicePixelRatio, 1), 1.5);
}

/** The drawing surface of a widget. It fills its container, and shows nothing until all that it needs has loaded. */
export function SceneCanvas({ frameloop, cameraPosition, children, ...attributes }: SceneCanvasProps) {
  return (
    <Canvas
      {...attributes}
      frameloop={frameloop}
      dpr={finestRatio()}
      // The page may draw the whole surface smaller.
      resize={{ offsetSize: true }}
      shadows="percentage"
      gl={{ alpha: false, antialias: true, powerPreference: 'high-performance' }}
      camera={{ position: cameraPosition, fov: 50 }}
      style={{ background: SCENE_BACKGROUND }}
      onCreated={({ gl }) => {
        // Asking for errors makes the page wait for the graphics card.
        gl.debug.checkShaderErrors = false;
      }}
    >
      <color attach="background" args={[SCENE_BACKGROUND]} />
      <Suspense fallback={null}>
        {children}
        <PrepareAssets />
      </Suspense>
    </Canvas>
  );
}

/** Makes the programs of the graphics card before the first frame needs them: for the scene, or what will join it. */
export function PrepareAssets({ models }: { models?: readonly Object3D[] }) {
  const { gl, scene, camera } = useThree();
  useLayoutEffect(() => {
    for (const part of models ?? [scene]) gl.compile(part, camera, scene);
  }, [gl, scene, camera, models]);
  return null;
}
