import { useLayoutEffect, useRef } from 'react';

/** Gap between the scene and its sum in pixels. */
const GAP = 8;
/** The upper part of the picture, in which nothing ever lies, as a share of its height. */
const EMPTY = 0.08;

/** Moves the scene up and scales it down while the sum is shown, so that the sum hides nothing on the table. */
export function useViewAboveSum(isSumShown: boolean) {
  const view = useRef<HTMLDivElement>(null);
  const sum = useRef<HTMLDivElement>(null);
  useLayoutEffect(() => {
    const [viewed, shown] = [view.current!, sum.current!];
    const place = () => {
      const height = viewed.offsetHeight;
      const room = shown.offsetTop - GAP - viewed.offsetTop;
      const scale = Math.min(1, Math.max(0, room) / ((1 - EMPTY) * height));
      const isCovered = isSumShown && shown.offsetHeight > 0 && scale < 1;
      viewed.style.transform = isCovered ? `translateY(${-EMPTY * scale * height}px) scale(${scale})` : '';
    };
    place();
    const observer = new ResizeObserver(place);
    observer.observe(viewed);
    observer.observe(shown);
    return () => observer.disconnect();
  }, [isSumShown]);
  return { view, sum };
}
