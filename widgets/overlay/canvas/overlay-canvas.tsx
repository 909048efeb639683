/*
 * Mounts a full-window canvas, creates a controller for it and connects the two for the
 * component's lifetime. The order of the hooks matters: useController creates the controller and
 * passes the inputs in layout effects, and only then is the controller exposed through the ref and
 * the size observed. Taps travel back from the controller through onTap and raise a counter that
 * EdgeGlow receives. While mounted, the component also changes the body's styles.
 */
import {
  type CSSProperties,
  type DOMAttributes,
  type Ref,
  type RefObject,
  useCallback,
  useImperativeHandle,
  useLayoutEffect,
  useRef,
  useState,
} from 'react';
import { EdgeGlow } from '#widgets/ui';
import { type ControllerInputs, useController } from './use-controller.ts';
import { useSurfaceSize } from './use-surface-size.ts';

/** The props that an overlay passes on to its canvas. */
export interface OverlayCanvasProps extends Pick<DOMAttributes<HTMLCanvasElement>, 'onFocus' | 'onBlur' | 'onClick'> {
  canvasRef?: RefObject<HTMLCanvasElement | null>;
  /** Whether the edge of the screen lights up at each tap. */
  tapGlow?: boolean;
  /** Maximum number of device pixels per CSS pixel. */
  maxDpr?: number;
  tabIndex?: number;
  role?: string;
  ariaLabel?: string;
  ariaDescribedBy?: string;
  className?: string;
  style?: CSSProperties;
}

/**
 * What the component needs from a controller: setSize is called on each measured change, onTap is
 * passed as an input, and useController calls destroy on unmount.
 */
interface CanvasController {
  onTap(listener?: () => void): void;
  setSize(width: number, height: number, dpr: number): void;
  destroy(): void;
}

interface Props<Controller> extends OverlayCanvasProps {
  /**
   * Read only when the component mounts. Passing another class later doesn't replace the running
   * controller.
   */
  controller: new (options: { canvas: HTMLCanvasElement }) => Controller;
  inputs: ControllerInputs<Controller>;
  ref?: Ref<Controller>;
}

/** A canvas that covers the window and gets all input and the keyboard focus. */
export function OverlayCanvas<Controller extends CanvasController>({
  controller: Controller,
  inputs,
  ref,
  canvasRef,
  tapGlow = true,
  maxDpr = 2,
  tabIndex = -1,
  ariaLabel,
  ariaDescribedBy,
  className,
  style,
  ...others
}: Props<Controller>) {
  const frame = useRef<HTMLDivElement>(null);
  const ownRef = useRef<HTMLCanvasElement>(null);
  const canvas = canvasRef ?? ownRef;
  const [pulse, setPulse] = useState(0);
  // Keeps its identity between renders. useController compares inputs with Object.is, so a new
  // function each time would call onTap again after every render.
  const tap = useCallback(() => setPulse((count) => count + 1), []);
  // onTap comes after the spread and so replaces one in the inputs. When tapGlow is turned off,
  // undefined is passed on, which removes the listener.
  const controller = useController(() => new Controller({ canvas: canvas.current! }), {
    ...inputs,
    onTap: tapGlow ? tap : undefined,
  } as ControllerInputs<Controller>);
  useImperativeHandle(ref, () => controller.current!, [controller]);
  // With the default maxDpr of 2, a screen with ratio 3 still gets 2: a frame of 800 x 600 CSS
  // pixels has a canvas of 1600 x 1200.
  useSurfaceSize(frame, canvas, (...size) => controller.current?.setSize(...size), maxDpr);
  // Works with the default tabIndex of -1 too, which allows focus by script but keeps the canvas
  // out of the Tab order.
  useLayoutEffect(() => canvas.current?.focus(), [canvas]);
  useStillPage();
  return (
    <div ref={frame} className={className} style={{ ...frameStyle, ...style }}>
      <canvas
        ref={canvas}
        style={canvasStyle}
        tabIndex={tabIndex}
        aria-label={ariaLabel}
        aria-describedby={ariaDescribedBy}
        onContextMenu={(event) => event.preventDefault()}
        {...others}
      />
      {tapGlow && <EdgeGlow pulse={pulse} />}
    </div>
  );
}

/** Prevents scrolling and text selection in the page while an overlay is open. */
function useStillPage(): void {
  useLayoutEffect(() => {
    const { style } = document.body;
    for (const [name, value] of stillPage) style.setProperty(name, value);
    return () => {
      for (const [name] of stillPage) style.removeProperty(name);
    };
  }, []);
}

/**
 * Setting and removing both go through this list, so an entry added here is also cleaned up.
 */
const stillPage = [
  ['touch-action', 'none'],
  ['user-select', 'none'],
  ['-webkit-user-select', 'none'],
  ['overscroll-behavior-x', 'none'],
  ['-webkit-touch-callout', 'none'],
] as const;

const frameStyle: CSSProperties = {
  position: 'fixed',
  top: 0,
  left: 0,
  width: '100vw',
  height: '100vh',
  zIndex: 1,
  cursor: 'move',
  overflow: 'hidden',
  pointerEvents: 'auto',
};

const canvasStyle: CSSProperties = {
  position: 'absolute',
  top: 0,
  left: 0,
  width: '100%',
  height: '100%',
  touchAction: 'none',
  userSelect: 'none',
  outline: 'none',
};
