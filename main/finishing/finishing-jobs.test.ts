import { afterEach, beforeEach, expect, test, vi } from 'vitest';
import { FinishingJobs } from './finishing-jobs.ts';

beforeEach(() => vi.useFakeTimers());
afterEach(() => {
  vi.useRealTimers();
  vi.restoreAllMocks();
});

const after = (milliseconds: number) => () => new Promise<void>((resolve) => setTimeout(resolve, milliseconds));
const never = () => new Promise<void>(() => {});

/** Returns how long the end waits for the jobs. */
async function waitFor(...jobs: Parameters<FinishingJobs['add']>[0][]): Promise<number> {
  const finishing = new FinishingJobs();
  for (const job of jobs) finishing.add(job);
  const start = Date.now();
  const ended = finishing.finish('quit').then(() => Date.now() - start);
  await vi.advanceTimersByTimeAsync(60_000);
  return ended;
}

test('quitting waits for all jobs in parallel, and at most 5 seconds for one that is stuck', async () => {
  vi.spyOn(console, 'warn').mockReturnValue();
  vi.spyOn(console, 'error').mockReturnValue();
  const broken = { name: 'broken', finish: () => Promise.reject(new Error('no')) };
  expect(await waitFor()).toBe(0);
  expect(await waitFor(broken, { name: 'a', finish: after(300) }, { name: 'b', finish: after(400) })).toBe(400);
  expect(await waitFor({ name: 'stuck', finish: never }, broken)).toBe(5000);
  expect(console.warn).toHaveBeenCalledExactlyOnceWith('Gave up waiting for stuck');
});

test('quitting waits for work that is being saved, however long it takes', async () => {
  let saving = true;
  setTimeout(() => {
    saving = false;
  }, 20_000);
  expect(await waitFor({ name: 'board', finish: after(20_000), isSaving: () => saving })).toBe(20_000);
});
