/*
 * Checks the rate limit, the memory of sent states and the dropping of a pending one. Time is
 * faked, so a state goes out only when a test advances the clock.
 */
import { afterEach, beforeEach, expect, test, vi } from 'vitest';
import { RemoteEmitter } from './remote-emitter.ts';

beforeEach(() => void vi.useFakeTimers());
afterEach(() => void vi.useRealTimers());

function start() {
  const surface = { place: 0, told: [] as number[] };
  const emitter = new RemoteEmitter<number>({ build: () => surface.place, keyOf: String });
  emitter.listener = (place) => surface.told.push(place);
  const moveTo = (place: number) => {
    surface.place = place;
    emitter.schedule();
  };
  return { emitter, moveTo, told: surface.told };
}

test('the first state is sent at once, then the newest state at most 30 times a second', () => {
  const { moveTo, told } = start();
  moveTo(1);
  vi.advanceTimersByTime(0);
  moveTo(2);
  vi.advanceTimersByTime(10);
  // The timer set by moveTo(2) is still waiting, so this only changes the place. The state is
  // built when the timer fires, after 1000 / 30 = 33.3 ms, so 3 is sent and 2 never is.
  moveTo(3);
  expect(told).toEqual([1]);
  vi.advanceTimersByTime(24);
  expect(told).toEqual([1, 3]);
});

test('a surface recognises its own last 64 states', () => {
  const { emitter, moveTo } = start();
  for (let place = 0; place <= 64; place++) {
    moveTo(place);
    // Longer than the 33.3 ms between two sends, so the timer fires before the next move.
    vi.advanceTimersByTime(40);
  }
  expect([emitter.isOwn(0), emitter.isOwn(1), emitter.isOwn(64)]).toEqual([false, true, true]);
});

test('a pending state can be dropped before it is sent', () => {
  const { emitter, moveTo, told } = start();
  moveTo(1);
  emitter.drop();
  vi.advanceTimersByTime(100);
  expect(told).toEqual([]);
});
