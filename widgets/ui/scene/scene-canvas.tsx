import { Canvas, type CanvasProps, useThree } from '@react-three/fiber';
import { Suspense, useLayoutEffect } from 'react';
import type { Object3D } from 'three';

/** Background colour of every scene and its page, so that no edge is visible. */
export const SCENE_BACKGROUND = '#282037';

/** "always": draws continuously; "demand": draws only when requested. */
export type FrameLoop = 'always' | 'demand';

export interface SceneCanvasProps extends Pick<CanvasProps, 'children' | 'aria-describedby'> {
  frameloop: FrameLoop;
  cameraPosition: [x: number, y: number, z: number];
}

/** Device pixels per CSS pixel for a scene that doesn't move. */
export function finestRatio(): number {
  return Math.min(Math.max(devicePixelRatio, 1), 1.5);
}

/** The canvas of a 3D scene. Fills its container, and stays empty until everything in it has loaded. */
export function SceneCanvas({ frameloop, cameraPosition, children, ...attributes }: SceneCanvasProps) {
  return (
    <Canvas
      {...attributes}
      frameloop={frameloop}
      dpr={finestRatio()}
      // Uses the layout size, because the page may scale the canvas down.
      resize={{ offsetSize: true }}
      shadows="percentage"
      gl={{ alpha: false, antialias: true, powerPreference: 'high-performance' }}
      camera={{ position: cameraPosition, fov: 50 }}
      style={{ background: SCENE_BACKGROUND }}
      onCreated={({ gl }) => {
        // Checking for errors would block the page until the graphics card has finished.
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

/** Compiles the shaders before the first frame needs them, for the scene or for models that will be added to it. */
export function PrepareAssets({ models }: { models?: readonly Object3D[] }) {
  const { gl, scene, camera } = useThree();
  useLayoutEffect(() => {
    for (const part of models ?? [scene]) gl.compile(part, camera, scene);
  }, [gl, scene, camera, models]);
  return null;
}
