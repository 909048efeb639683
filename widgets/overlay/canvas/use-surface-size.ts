import { type RefObject, useEffectEvent, useLayoutEffect } from 'react';
import { deviceSize } from './image-layer.ts';

type Resized = (width: number, height: number, dpr: number) => void;

/**
 * Adapts a canvas to the size of `frame` and the resolution of its screen, up to `maxDpr` device pixels per CSS pixel.
 * Reports every change of size, which also clears the canvas.
 */
export function useSurfaceSize(
  frame: RefObject<HTMLElement | null>,
  canvas: RefObject<HTMLCanvasElement | null>,
  resized: Resized,
  maxDpr = Number.POSITIVE_INFINITY,
): void {
  const tell = useEffectEvent(resized);
  useLayoutEffect(() => {
    let last = '';
    const observer = new ResizeObserver(() => {
      const { clientWidth: width, clientHeight: height } = frame.current!;
      const dpr = Math.min(window.devicePixelRatio || 1, maxDpr);
      const size = [width, height, dpr].join();
      if (width === 0 || height === 0 || size === last) return;
      last = size;
      Object.assign(canvas.current!, deviceSize({ width, height }, dpr));
      tell(width, height, dpr);
    });
    // In device pixels, the size also changes when the window moves to a screen with a different resolution.
    observer.observe(frame.current!, { box: 'device-pixel-content-box' });
    return () => observer.disconnect();
  }, [frame, canvas, maxDpr]);
}
