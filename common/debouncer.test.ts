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

test('debounce runs the last event of a burst, one interval later', () => {
  expect(play(new Debouncer(100), [0, 50, 120])).toEqual(['120@220']);
});

test('throttle runs the first event of a burst, then one per interval', () => {
  expect(play(new Debouncer(50, DebounceMode.THROTTLE), [0, 10, 60])).toEqual(['0@0', '60@60']);
});

test('the latest mode always runs the last event of a burst', () => {
  expect(play(new Debouncer(50, DebounceMode.LATEST), [0, 10, 20, 55, 300])).toEqual([
    '0@0',
    '20@50',
    '55@100',
    '300@300',
  ]);
});

test('after a cancel, the throttle runs the next event at once', () => {
  expect(play(new Debouncer(50, DebounceMode.THROTTLE), [0, 25, 60], 20)).toEqual(['0@0', '25@25']);
});

test.each([DebounceMode.DEBOUNCE, DebounceMode.LATEST])(
  'in the mode %s, a pending event can be run at once, and runs only once',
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
