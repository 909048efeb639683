import lottie from 'lottie-web/build/player/lottie_light.js';
import { useEffect, useRef } from 'react';

interface AnimationProps {
  data: object;
  width: number;
  height: number;
}

/** Plays a vector animation in a loop, or shows a still image if the user prefers reduced motion. */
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
      // The player modifies its data, so it gets a copy.
      animationData: structuredClone(data),
    });
    if (isStill) player.goToAndStop(60, true);
    return () => player.destroy();
  }, [data]);
  return <div ref={place} style={{ width, height }} aria-hidden />;
}
