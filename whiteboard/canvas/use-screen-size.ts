import { useEffect, useLayoutEffect, useRef, useState } from 'react';
import { type ScreenSize, ScreenSizeWatcher, screenSize } from './screen-size-watcher.ts';

/** Minimum time between two reports while a window is resized. The last size is always reported. */
const wait = 50;

export interface CanvasGeometry {
  margin: { top: number; right: number; bottom: number; left: number };
  /** In style pixels. */
  canvasWidth: number;
  canvasHeight: number;
  /** In device pixels. */
  scaledWidth: number;
  scaledHeight: number;
  pixelRatio: number;
}

/** A canvas as large as the window. The host is told of each size once the canvas has it. */
export function useScreenSize(onCanvasSizeChange?: (size: ScreenSize) => void): CanvasGeometry {
  const [size, setSize] = useState(screenSize);
  useEffect(() => {
    const watcher = new ScreenSizeWatcher(setSize, wait);
    watcher.createListeners();
    // A new window may have got its size since the first render.
    setSize(screenSize());
    return () => watcher.destroy();
  }, []);

  const margin = { top: 0, right: 0, bottom: 0, left: 0 };
  const canvasWidth = size.width - margin.left - margin.right;
  const canvasHeight = size.height - margin.top - margin.bottom;
  const { pixelRatio } = size;

  const host = useRef(onCanvasSizeChange);
  host.current = onCanvasSizeChange;
  // Before the browser paints: the new size has cleared the canvas.
  useLayoutEffect(() => {
    host.current?.({ width: canvasWidth, height: canvasHeight, pixelRatio });
  }, [canvasWidth, canvasHeight, pixelRatio]);

  return {
    margin,
    canvasWidth,
    canvasHeight,
    scaledWidth: canvasWidth * pixelRatio,
    scaledHeight: canvasHeight * pixelRatio,
    pixelRatio,
  };
}
