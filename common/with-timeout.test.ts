/*
 * Moves a fake clock past a 100 ms limit, for work that ends 1 ms before it and 1 ms after it.
 */
import { afterEach, beforeEach, expect, test, vi } from 'vitest';
import { withTimeout } from './with-timeout.ts';

beforeEach(() => void vi.useFakeTimers());
afterEach(() => void vi.useRealTimers());

const after = (milliseconds: number) => new Promise((resolve) => setTimeout(resolve, milliseconds, 'done'));

test('a promise that exceeds its timeout gives undefined or an error, and no timer remains', async () => {
  const inTime = withTimeout(after(99), 100, 'Too late');
  const late = withTimeout(after(101), 100);
  // The rejection is expected before the clock moves, because a promise that rejects without a
  // handler would be reported as an error.
  const refused = expect(withTimeout(after(101), 100, 'Too late')).rejects.toThrow('Too late');
  await vi.advanceTimersByTimeAsync(101);
  expect([await inTime, await late]).toEqual(['done', undefined]);
  await refused;
  await expect(withTimeout(Promise.reject(new Error('Broken')), 100)).rejects.toThrow('Broken');
  expect(vi.getTimerCount()).toBe(0);
});
