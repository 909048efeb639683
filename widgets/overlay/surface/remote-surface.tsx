/*
 * Lays out a canvas and, above it, an element that takes the input for a remote control, and
 * connects both to a controller. A measured size goes two ways: into state, which places the input
 * element, and to the controller, which draws. Both use `fitRect`, so the element lies exactly
 * over the drawn rectangle as long as they get the same size and aspect ratio.
 */
import { type CSSProperties, type Ref, useImperativeHandle, useRef, useState } from 'react';
import type { Size } from '#common';
import { type ControllerInputs, useController } from '../canvas/use-controller.ts';
import { useSurfaceSize } from '../canvas/use-surface-size.ts';
import { fitRect } from './fit-rect.ts';
import {
  DEFAULT_ASPECT_RATIO,
  RemoteSurfaceController,
  type RemoteSurfaceElements,
} from './remote-surface-controller.ts';

interface RemoteSurfaceHandle {
  /** The element above the rectangle that gets the input. */
  getTarget: () => HTMLElement | null;
}

export interface RemoteSurfaceProps {
  /** Aspect ratio of the other screen. */
  aspectRatio?: number;
  className?: string;
  style?: CSSProperties;
  ref?: Ref<RemoteSurfaceHandle>;
}

type SurfaceController = Pick<RemoteSurfaceController<unknown>, 'setCanvasSize' | 'setAspectRatio' | 'destroy'>;

interface Props<Controller> extends RemoteSurfaceProps {
  controller: new (elements: RemoteSurfaceElements) => Controller;
  inputs: ControllerInputs<Controller>;
  cursor: string;
}

/** A remote control for an overlay on another screen. Fills its parent element. */
export function RemoteSurface<Controller extends SurfaceController>({
  controller: Controller,
  inputs,
  cursor,
  aspectRatio = DEFAULT_ASPECT_RATIO,
  className,
  style,
  ref,
}: Props<Controller>) {
  const frame = useRef<HTMLDivElement>(null);
  const canvas = useRef<HTMLCanvasElement>(null);
  const target = useRef<HTMLDivElement>(null);
  // With this size `fitRect` returns an empty rectangle, so the input element has no area before
  // the first measurement.
  const [size, setSize] = useState<Size>({ width: 0, height: 0 });
  // `inputs` is spread last, so an entry of the same name replaces `setAspectRatio`.
  const controller = useController(() => new Controller({ canvas: canvas.current!, target: target.current! }), {
    setAspectRatio: aspectRatio,
    ...inputs,
  } as ControllerInputs<Controller>);
  useSurfaceSize(frame, canvas, (width, height, dpr) => {
    setSize({ width, height });
    controller.current?.setCanvasSize(width, height, dpr);
  });
  // Reads the element on each call, so the handle can stay the same and gives null while nothing
  // is mounted.
  useImperativeHandle(ref, () => ({ getTarget: () => target.current }), []);

  const { x, y, width, height } = fitRect(size, aspectRatio);
  return (
    <div ref={frame} className={className} style={{ ...frameStyle, ...style }}>
      <canvas ref={canvas} style={canvasStyle} />
      <div ref={target} tabIndex={-1} style={{ ...targetStyle, cursor, left: x, top: y, width, height }} />
    </div>
  );
}

const frameStyle: CSSProperties = {
  position: 'absolute',
  inset: 0,
  overflow: 'hidden',
  background: RemoteSurfaceController.BACKGROUND_COLOR,
};

const canvasStyle: CSSProperties = {
  position: 'absolute',
  top: 0,
  left: 0,
  width: '100%',
  height: '100%',
  pointerEvents: 'none',
};

/**
 * `touchAction` keeps the browser from scrolling or zooming on a touch, which would cancel the
 * pointer events.
 */
const targetStyle: CSSProperties = {
  position: 'absolute',
  touchAction: 'none',
  userSelect: 'none',
  outline: 'none',
};
