/*
 * Checks the order of results per key, the stall timeout, and how waiting tasks end when a key is
 * cleared or the sequencer is destroyed, plus the eviction order of `RecentIdSet`. Fake timers
 * drive the clock, so the delays are exact and cost no real time.
 */
import { afterEach, beforeEach, expect, test, vi } from 'vitest';
import { KeyedSequencer, RecentIdSet } from '#hub';

beforeEach(() => void vi.useFakeTimers());
afterEach(() => void vi.useRealTimers());

const after = <Result>(ms: number, result: Result) =>
  new Promise<Result>((resolve) => setTimeout(() => resolve(result), ms));

test('tasks run in parallel, and the results of each key arrive in order', async () => {
  const sequencer = new KeyedSequencer();
  const order: unknown[] = [];
  const note = (result: unknown) => order.push(result);
  void sequencer.run('a', () => after(30, 'slow')).then(note);
  void sequencer.run('a', () => Promise.reject(new Error('failed'))).catch((error) => note(error.message));
  void sequencer.run('a', () => 'quick').then(note);
  void sequencer.run('b', () => 'other key').then(note);
  // The first task has already left the queue to become the head, so this is one head plus two
  // queued entries.
  expect(sequencer.depth('a')).toBe(3);
  // At 29 ms the failed and the quick task of key "a" are long done, but are held back by the slow
  // one, which ends at 30 ms.
  await vi.advanceTimersByTimeAsync(29);
  expect(order).toEqual(['other key']);
  await vi.advanceTimersByTimeAsync(1);
  expect(order).toEqual(['other key', 'slow', 'failed', 'quick']);
  expect(sequencer.depth('a')).toBe(0);
});

test('a task that never ends is abandoned after 10 seconds, and the next one continues', async () => {
  const onStall = vi.fn();
  const sequencer = new KeyedSequencer({ onStall });
  const stalled = sequencer.run('a', () => new Promise(() => {}));
  const next = sequencer.run('a', () => 'next');
  // The expectation is attached before the clock moves, because the rejection would otherwise
  // count as unhandled.
  const verdict = expect(stalled).rejects.toMatchObject({ reason: 'stall', key: 'a' });
  await vi.advanceTimersByTimeAsync(10_000);
  await verdict;
  expect(await next).toBe('next');
  // The stall is reported before the head is abandoned, so the depth still includes it.
  expect(onStall).toHaveBeenCalledExactlyOnceWith({ key: 'a', depth: 2 });
});

test('clearing a key rejects its waiting tasks, and the key can be used again', async () => {
  const sequencer = new KeyedSequencer();
  const waiting = [sequencer.run('a', () => after(10, 1)), sequencer.run('a', () => 2)];
  sequencer.clear('a');
  // Clearing removed the lane, so this task starts a new one and needn't wait for the old tasks.
  const again = sequencer.run('a', () => after(5, 'again'));
  for (const result of waiting) await expect(result).rejects.toMatchObject({ reason: 'cleared' });
  await vi.advanceTimersByTimeAsync(5);
  expect(await again).toBe('again');
  const last = sequencer.run('a', () => after(5, 'last'));
  sequencer.destroy();
  await expect(last).rejects.toMatchObject({ reason: 'destroyed' });
  await expect(sequencer.run('a', () => 1)).rejects.toMatchObject({ reason: 'destroyed' });
});

test('a full list of recent ids drops the id that was seen longest ago', () => {
  const ids = new RecentIdSet(2);
  // Adding "a" again makes it the most recent, so "c" pushes out "b".
  for (const id of ['a', 'b', 'a', 'c']) ids.add(id);
  expect(ids.getItems()).toEqual(['a', 'c']);
});
