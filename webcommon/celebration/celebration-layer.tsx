import { type ComponentProps, useEffect, useRef } from 'react';
import { useStore } from 'zustand';
import type { Effects } from '../host/index.ts';
import type { Celebration } from './celebration.ts';
import { loadCelebration } from './load-celebration.ts';
import { withThinLines } from './thin-lines.ts';

/** Draws the current celebration over the page. Some hosts draw it themselves; then this is empty. */
export function CelebrationLayer({ effects, ...others }: { effects: Effects } & ComponentProps<'div'>) {
  const celebration = useStore(effects.shown, (state) => state.celebration);
  return celebration ? <PlayingCelebration key={celebration} celebration={celebration} {...others} /> : null;
}

function PlayingCelebration({ celebration, style, ...others }: { celebration: Celebration } & ComponentProps<'div'>) {
  const stage = useRef<HTMLDivElement>(null);
  useEffect(() => {
    let stop: (() => void) | undefined;
    let isGone = false;
    loadCelebration(celebration)
      .then(({ lottie, animationData }) => {
        if (isGone || !stage.current) return;
        const player = lottie.loadAnimation({
          container: stage.current,
          renderer: 'canvas',
          loop: true,
          animationData: celebration === 'fireworks' ? withThinLines(animationData, stage.current) : animationData,
          rendererSettings: { preserveAspectRatio: 'xMidYMid slice', clearCanvas: true },
        });
        stop = () => player.destroy();
      })
      .catch((error) => console.error(`The celebration "${celebration}" can't be shown`, error));
    return () => {
      isGone = true;
      stop?.();
    };
  }, [celebration]);
  return (
    <div
      ref={stage}
      {...others}
      style={{ position: 'absolute', inset: 0, overflow: 'hidden', zIndex: 9999, ...style }}
    />
  );
}
