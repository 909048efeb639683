import { useLayoutEffect, useRef } from 'react';

/** What stays free between the scene and its sum, in pixels. */
const GAP = 8;
/** The part of the picture above the table, where nothing ever lies. */
const EMPTY = 0.08;

/** Draws a scene smaller and higher while its sum is shown, so that nothing on the table lies under it. */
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
