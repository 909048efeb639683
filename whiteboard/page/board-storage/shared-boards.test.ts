import { afterEach, expect, test, vi } from 'vitest';
import type { OwnBoard } from './journal.ts';
import { SharedBoards } from './shared-boards.ts';

afterEach(() => {
  vi.useRealTimers();
});

test.each([
  ['an hour', 1, true, false],
  ['two days', 48, false, false],
  ['two months', 1500, false, true],
])(
  '%s (%i h) after a visit, "Back to class" is offered: %s, and the board is deleted: %s',
  async (_, hours, isOffered, isGone) => {
    vi.useFakeTimers({ now: hours * 3_600_000 });
    const visit: OwnBoard = { id: 'a', name: '', version: {}, changedAt: 0, isEmpty: false, files: [], isVisit: true };
    const own: OwnBoard = { ...visit, id: 'b', isVisit: false };
    const [tell, remove] = [vi.fn(), vi.fn()];
    const shared = new SharedBoards({
      journal: () => ({ boards: async () => [visit, own] }),
      screen: () => undefined,
      tell,
      remove,
    } as unknown as ConstructorParameters<typeof SharedBoards>[0]);
    await shared.tellVisits();
    await shared.tidy();
    expect(tell).toHaveBeenCalledWith({ hasVisit: isOffered });
    expect(remove.mock.calls).toEqual(isGone ? [['a']] : []);
  },
);
