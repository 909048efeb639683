import { afterEach, beforeEach, expect, test, vi } from 'vitest';
import { DebounceMode, Debouncer } from '#common';

beforeEach(() => void vi.useFakeTimers());
afterEach(() => void vi.useRealTimers());

/** Sends an event at each time. Returns which events ran, and when. */
function play(debouncer: Debouncer, times: readonly number[], cancelAt?: number): string[] {
  const ran: string[] = [];
  const start = Date.now();
  for (const time of times)
    setTimeout(() => debouncer.processEvent((name) => ran.push(`${name}@${Date.now() - start}`), time), time);
  if (cancelAt !== undefined) setTimeout(() => debouncer.cancel(), cancelAt);
  vi.advanceTimersByTime(1000);
  return ran;
}

test('debounce runs the last of a burst, one interval after it', () => {
  expect(play(new Debouncer(100), [0, 50, 120])).toEqual(['120@220']);
});

test('throttle runs the first of a burst, then one per interval', () => {
  expect(play(new Debouncer(50, DebounceMode.THROTTLE), [0, 10, 60])).toEqual(['0@0', '60@60']);
});

test('the latest of a burst is never lost', () => {
  expect(play(new Debouncer(50, DebounceMode.LATEST), [0, 10, 20, 55, 300])).toEqual([
    '0@0',
    '20@50',
    '55@100',
    '300@300',
  ]);
});

test('cancelling opens the throttle at once', () => {
  expect(play(new Debouncer(50, DebounceMode.THROTTLE), [0, 25, 60], 20)).toEqual(['0@0', '25@25']);
});

test.each([DebounceMode.DEBOUNCE, DebounceMode.LATEST])(
  '%s: what is still to come can run at once, and runs once',
  (mode) => {
    const debouncer = new Debouncer(50, mode);
    const ran: string[] = [];
    for (const name of ['first', 'last']) debouncer.processEvent(() => ran.push(name));
    debouncer.flush();
    debouncer.flush();
    expect(ran.at(-1)).toBe('last');
    const { length } = ran;
    vi.advanceTimersByTime(1000);
    expect(ran).toHaveLength(length);
  },
);
