/*
 * Checks one sequence of presses, updates, releases and removals for two pointers.
 */
import { expect, test } from 'vitest';
import { InputSessions, type PointerInput } from '#gestures';

const input = (pointerId: number, timeStamp: number) => ({ pointerId, timeStamp }) as PointerInput;

test('input sessions keep their order, their duration and the highest number of simultaneous pointers', () => {
  const sessions = new InputSessions();
  sessions.start(input(1, 100));
  const handedOut = sessions.start(input(2, 110));
  sessions.update(input(2, 150));
  // The update stored a new session, so the one handed out earlier keeps its duration. The new one
  // lasts 150 − 110 = 40.
  expect(handedOut.duration).toBe(0);
  expect(sessions.get(2)?.duration).toBe(40);

  sessions.end(input(1, 300));
  expect([sessions.activeIds, sessions.completedCount]).toEqual([[2], 1]);
  sessions.start(input(1, 400));
  expect(sessions.activeIds).toEqual([1, 2]);
  sessions.delete(1);
  // With the press deleted, the duration counts from 0, and the pointer moves to the end.
  expect(sessions.update(input(1, 500))).toMatchObject({ start: undefined, duration: 500 });
  expect(sessions.activeIds).toEqual([2, 1]);

  sessions.clear();
  expect([sessions.activeCount, sessions.maxActiveCount]).toEqual([0, 2]);
});
