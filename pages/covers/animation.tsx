import lottie from 'lottie-web/build/player/lottie_light.js';
import { useEffect, useRef } from 'react';

interface AnimationProps {
  data: object;
  width: number;
  height: number;
}

/** Plays a vector animation again and again. Whoever prefers reduced motion sees it still. */
export function Animation({ data, width, height }: AnimationProps) {
  const place = useRef<HTMLDivElement>(null);
  useEffect(() => {
    if (!place.current) return;
    const isStill = matchMedia('(prefers-reduced-motion: reduce)').matches;
    const player = lottie.loadAnimation({
      container: place.current,
      renderer: 'svg',
      loop: !isStill,
      autoplay: !isStill,
      // The player writes into what it is given.
      animationData: structuredClone(data),
    });
    if (isStill) player.goToAndStop(60, true);
    return () => player.destroy();
  }, [data]);
  return <div ref={place} style={{ width, height }} aria-hidden />;
}
