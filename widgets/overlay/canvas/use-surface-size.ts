import { type RefObject, useEffectEvent, useLayoutEffect } from 'react';
import { deviceSize } from './image-layer.ts';

type Resized = (width: number, height: number, dpr: number) => void;

/**
 * Keeps a canvas as fine as the screen that `frame` is on, up to `maxDpr` device pixels for a CSS pixel, and tells every
 * size. The canvas is empty then.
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
    // Counted in device pixels, a window that comes to a finer display changes its size too.
    observer.observe(frame.current!, { box: 'device-pixel-content-box' });
    return () => observer.disconnect();
  }, [frame, canvas, maxDpr]);
}
