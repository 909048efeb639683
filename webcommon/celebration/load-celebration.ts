import type { Celebration } from './celebration.ts';

const animations = import.meta.glob<object>('./assets/*.json', { import: 'default' });

/** Loads the player and an animation. Later calls resolve at once. */
export async function loadCelebration(celebration: Celebration) {
  const [{ default: lottie }, animationData] = await Promise.all([
    import('lottie-web/build/player/lottie_light_canvas'),
    animations[`./assets/${celebration}.json`]!(),
  ]);
  return { lottie, animationData };
}
