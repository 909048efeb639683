import { clamp } from '#common';

export function clamp01(value: number): number {
  return clamp(value, 0, 1);
}

export function lerp(from: number, to: number, share: number): number {
  return from + (to - from) * share;
}

export function easeOutCubic(progress: number): number {
  return 1 - (1 - progress) ** 3;
}

/** The share of the remaining distance that a glide covers in `elapsed` milliseconds. Independent of the frame rate. */
export function glideFactor(elapsed: number, timeConstant: number): number {
  return 1 - Math.exp(-elapsed / timeConstant);
}

export function prefersReducedMotion(): boolean {
  return globalThis.matchMedia?.('(prefers-reduced-motion: reduce)').matches ?? false;
}
