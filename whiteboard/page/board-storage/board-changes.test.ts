import { setTimeout as wait } from 'node:timers/promises';
import { expect, test } from 'vitest';
import { BoardChanges } from './board-changes.ts';

/** Opens two boards, the first while something else is changing. Returns which were shown. */
async function openTwo({ hasLines, isShared }: { hasLines: boolean; isShared: boolean }, isAnsweredLate = false) {
  const order: string[] = [];
  const show = (name: string) => async () => void order.push(name);
  let answer = (_isAllowed: boolean) => {};
  const answered = new Promise<boolean>((resolve) => {
    answer = resolve;
  });
  const changes = new BoardChanges({ isShared: () => isShared, showOthers: () => answered });
  if (isShared) answered.then(() => changes.run(() => wait(20)));
  else void changes.run(() => wait(20));
  const first = changes.bring(async () => {}, show('first'), { hasLines });
  await wait(5);
  if (!isAnsweredLate) answer(true);
  await wait(5);
  changes.dropRequests();
  await changes.run(show('second'));
  answer(true);
  expect(await first).toBe(order.includes('first'));
  return order;
}

test.each([
  [{ hasLines: false, isShared: false }, ['second']],
  [{ hasLines: true, isShared: false }, ['first', 'second']],
  [{ hasLines: false, isShared: true }, ['second']],
  [{ hasLines: true, isShared: true }, ['second']],
])(
  'of two boards that must wait, the first is only shown if it has new lines for her alone: %o',
  async (given, shown) => {
    expect(await openTwo(given)).toEqual(shown);
  },
);

test('a board isn’t shown to others if the teacher has opened another one before she answered', async () => {
  expect(await openTwo({ hasLines: true, isShared: true }, true)).toEqual(['second']);
});
