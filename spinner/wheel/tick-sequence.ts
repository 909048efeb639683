import type { Remover } from '#common';
import type { Sounds } from '#webcommon';

export const TICK = 'tick';
export const ROTATION_TICK = 'spinner_rotation_tick';

/**
 * Plays the ticking of a spin: fast for the first two thirds, then slower and slower. Returns a function that stops it.
 */
export function playTicks(sounds: Sounds, duration: number): Remover {
  if (duration === 0) return () => {};
  if (sounds.tick) {
    sounds.tick(duration);
    return () => {};
  }
  sounds.play(ROTATION_TICK, { resume: true, loop: true });
  let again: ReturnType<typeof setTimeout> | undefined;
  const slower = setTimeout(
    () => {
      sounds.pause(ROTATION_TICK);
      // The slow ticks are a little shorter than the longest spin.
      const onEnded = () => {
        if (duration < 6000) return;
        sounds.play(TICK);
        again = setTimeout(() => sounds.pause(TICK), 500);
      };
      sounds.play(TICK, { onEnded });
    },
    duration === 6000 ? 3300 : (duration * 2) / 3,
  );
  return () => {
    clearTimeout(slower);
    clearTimeout(again);
    sounds.pause(ROTATION_TICK);
    sounds.pause(TICK);
  };
}
