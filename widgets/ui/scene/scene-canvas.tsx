import { Canvas, type CanvasProps, useThree } from '@react-three/fiber';
import { Component, type ReactNode, Suspense, useLayoutEffect } from 'react';

/** The colour of every scene and of the page around it, so that no edge shows. */
export const SCENE_BACKGROUND = '#282037';

/** "always" draws every display frame; "demand" draws when something asks for it. */
export type FrameLoop = 'always' | 'demand';

export interface SceneCanvasProps extends Pick<CanvasProps, 'children' | 'aria-describedby'> {
  /** Names the widget in the log. */
  name: string;
  frameloop: FrameLoop;
  cameraPosition: [x: number, y: number, z: number];
}

/** The drawing surface of a widget. It fills its container, and shows nothing until all that it needs has loaded. */
export function SceneCanvas({ name, frameloop, cameraPosition, children, ...attributes }: SceneCanvasProps) {
  return (
    <SceneBoundary name={name}>
      <Canvas
        {...attributes}
        frameloop={frameloop}
        dpr={[1, 1.5]}
        shadows
        gl={{ alpha: false, antialias: true, powerPreference: 'high-performance' }}
        camera={{ position: cameraPosition, fov: 50 }}
        style={{ background: SCENE_BACKGROUND }}
      >
        <color attach="background" args={[SCENE_BACKGROUND]} />
        <Suspense fallback={null}>
          {children}
          <PrepareAssets />
        </Suspense>
      </Canvas>
    </SceneBoundary>
  );
}

/** Hands all pictures and materials to the graphics card before the first frame needs them. */
function PrepareAssets() {
  const { gl, scene, camera } = useThree();
  useLayoutEffect(() => void gl.compile(scene, camera), [gl, scene, camera]);
  return null;
}

/** Without a graphics card or a model there is no scene; the page around goes on, and shows the widget's icon. */
class SceneBoundary extends Component<{ name: string; children: ReactNode }, { failed: boolean }> {
  override state = { failed: false };

  static getDerivedStateFromError() {
    return { failed: true };
  }

  override componentDidCatch(error: unknown) {
    console.error(`[${this.props.name}] The scene can't be shown`, error);
  }

  override render() {
    if (!this.state.failed) return this.props.children;
    return <img className="scene-missing" src="./icon.svg" alt="" />;
  }
}
