// @vitest-environment jsdom
import { afterEach, beforeEach, expect, test, vi } from 'vitest';
import { Glide } from './glide.ts';

// Glide.to reads performance.now() and compares it with the frame's timestamp, so the clock and
// the frames must be faked together.
beforeEach(() => void vi.useFakeTimers({ toFake: ['requestAnimationFrame', 'cancelAnimationFrame', 'performance'] }));
afterEach(() => void vi.useRealTimers());

test("an animation to another surface's state doesn't count as the teacher's own input", () => {
  const seen: { x: number; isOwnInput: boolean }[] = [];
  const glide = new Glide<{ x: number }>(({ x }, isOwnInput) => seen.push({ x, isOwnInput }));
  glide.to({ x: 100 }, { from: { x: 0 }, isOwnInput: true });
  vi.advanceTimersByTime(32);
  const own = seen.length;
  // The first glide is still running here. The new call replaces its target and its flag, starting
  // from the last written x so that the movement has no jump.
  glide.to({ x: -50 }, { from: { x: seen.at(-1)!.x }, isOwnInput: false });
  vi.advanceTimersByTime(1000);
  expect(own).toBeGreaterThan(0);
  // Writes before the second call must carry true, and later ones false.
  expect(seen.map(({ isOwnInput }) => isOwnInput)).toEqual(seen.map((_, index) => index < own));
  expect(seen.at(-1)).toEqual({ x: -50, isOwnInput: false });
  expect(glide.target).toBeUndefined();
});
