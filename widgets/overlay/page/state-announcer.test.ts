/*
 * Checks with fake timers that `StateAnnouncer` waits for a pause, skips repeated text and drops a
 * pending state when a text is announced at once.
 */
import { afterEach, beforeEach, expect, test, vi } from 'vitest';
import { StateAnnouncer } from './state-announcer.ts';

beforeEach(() => void vi.useFakeTimers());
afterEach(() => void vi.useRealTimers());

test("a movement is announced once after it has paused, and an unchanged position isn't announced again", () => {
  const said: string[] = [];
  const announcer = new StateAnnouncer<number>(
    (text) => said.push(text),
    (percent) => `${Math.round(percent)} percent`,
  );
  for (const percent of [10, 20, 30]) {
    announcer.scheduleState(percent);
    // One millisecond short of the default delay of 400, so each new call restarts the wait.
    vi.advanceTimersByTime(399);
  }
  expect(said).toEqual([]);
  vi.advanceTimersByTime(1);
  // Rounds to "30 percent" again, so nothing is added.
  announcer.scheduleState(30.2);
  vi.advanceTimersByTime(400);
  expect(said).toEqual(['30 percent']);

  announcer.scheduleState(50);
  announcer.announceNow('Navigation mode');
  vi.advanceTimersByTime(400);
  expect(said).toEqual(['30 percent', 'Navigation mode']);
});
