import { expect, test, vi } from 'vitest';
import { type Change, checkStep, type Step } from '#platform/engine/records';
import { JournalWriter } from './journal-writer.ts';

test('a step that is larger than any that may come from outside is whole again when it is read', async () => {
  let run = (_: Step, _isOwn: boolean, _isReplacement: boolean) => {};
  const kept: Step[] = [];
  const keeper = new JournalWriter({
    journal: {
      append: async (_: string, steps: Step[]) => void kept.push(...steps),
      describe: async () => true,
    } as never,
    windows: { listen: () => {}, tell: () => {} } as never,
    project: {
      metadata: { name: '' },
      subscribeToFiles: () => () => {},
      subscribeToSteps: (listener: typeof run) => {
        run = listener;
        return () => {};
      },
    } as never,
    board: { id: 'board', name: '', version: {}, changedAt: 0, isEmpty: true, files: [] },
    isShared: false,
    changed: () => {},
    kept: () => {},
    replaced: () => {},
    roomChanged: () => {},
  });
  const changes = Array.from({ length: 60_000 }, (_, at): Change => ({ type: 'remove', id: `line-${at}` }));
  run({ time: 2, author: 'teacher', changes }, true, false);
  expect(await keeper.save()).toBeUndefined();
  const read = kept.flatMap(
    (step) =>
      checkStep(
        step,
        () => 'stroke',
        () => {},
      )?.changes ?? [],
  );
  expect(read).toEqual(changes);
});

test('a board that is too large for a new snapshot keeps the last one with its steps, and what comes after', async () => {
  const calls: string[] = [];
  let run = (_: Step, _isOwn: boolean, _isReplacement: boolean) => {};
  // Half a gigabyte would take a test half a minute.
  const size = vi.spyOn(Blob.prototype, 'size', 'get').mockReturnValue(2 ** 29);
  const keeper = new JournalWriter({
    journal: {
      append: async () => void calls.push('append'),
      describe: async () => true,
      putSnapshot: async () => void calls.push('putSnapshot'),
    } as never,
    windows: { listen: () => {}, tell: () => {} } as never,
    project: {
      metadata: { name: '' },
      saved: { records: [], unknown: [], files: new Map() },
      subscribeToFiles: () => () => {},
      subscribeToSteps: (listener: typeof run) => {
        run = listener;
        return () => {};
      },
    } as never,
    board: { id: 'board', name: '', version: {}, changedAt: 0, isEmpty: true, files: [] },
    upTo: 7,
    isShared: false,
    changed: () => {},
    kept: () => {},
    replaced: () => {},
    roomChanged: () => {},
  });
  run({ time: 2, author: 'teacher', changes: [{ type: 'remove', id: 'line' }] }, true, false);
  expect(await keeper.save()).toBeUndefined();
  expect(calls).toEqual(['append']);
  size.mockRestore();
});
