/*
 * Checks that a rejection reaches its own caller without blocking the run requested afterwards.
 */
import { expect, test } from 'vitest';
import { coalesceRuns } from './coalesce-runs.ts';

test('after a failed run, the next one starts', async () => {
  const outcomes = [Promise.reject(new Error('first')), Promise.resolve()];
  const run = coalesceRuns(() => outcomes.shift()!);
  await expect(run()).rejects.toThrow('first');
  await run();
  // Empty only if both runs have started.
  expect(outcomes).toEqual([]);
});
