import { expect, test } from 'vitest';
import { watchPointers } from './watch-pointers.ts';

test('an operation lasts until the last pointer is lifted', () => {
  const page = new EventTarget();
  const told: boolean[] = [];
  const stop = watchPointers(page, (isAtWork) => told.push(isAtWork));
  const send = (type: string, pointerId: number) => page.dispatchEvent(Object.assign(new Event(type), { pointerId }));
  send('pointerdown', 1);
  send('pointerdown', 2);
  send('pointerup', 1);
  send('pointerup', 3);
  send('pointercancel', 2);
  stop();
  send('pointerdown', 4);
  expect(told).toEqual([true, true, true, false]);
});
