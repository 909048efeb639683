import { expect, test, vi } from 'vitest';
import { WorkQueue } from './progress.ts';

test('works are done in their order, with pauses, also after one that failed', async () => {
  vi.stubGlobal('document', { hidden: false });
  const failed = vi.spyOn(console, 'error').mockReturnValue();
  const queue = new WorkQueue();
  queue.add(() => {
    throw new Error('odd message');
  });
  const done: number[] = [];
  // How much is done whenever the page can do something else.
  const moments = new Set<number>();
  const timer = setInterval(() => moments.add(done.length));
  const works = Array.from({ length: 1000 }, (_, number) => number);
  for (const number of works) {
    queue.add(() => {
      const start = performance.now();
      while (performance.now() - start < 0.1);
      done.push(number);
    });
  }
  await expect.poll(() => done).toEqual(works);
  clearInterval(timer);
  expect(moments.size).toBeGreaterThan(5);
  expect(failed).toHaveBeenCalledOnce();
});
