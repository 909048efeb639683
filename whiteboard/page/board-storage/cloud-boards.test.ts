import { expect, test, vi } from 'vitest';
import { CloudBoards } from './cloud-boards.ts';
import type { Journal, OwnBoard } from './journal.ts';

// The whole of it needs a page, and a simulated one can't pack files.
vi.mock('#whiteboard', () => ({ sanitizeNameString: (name: string) => name }));

/** A teacher's folder in the cloud, and one computer of hers with a board. */
function startComputer(id: string, objects: Map<string, Blob>, download = async (name: string) => objects.get(name)!) {
  let own: OwnBoard = { id: `of-${id}`, name: id, version: { [id]: 2 }, changedAt: 1, isEmpty: false, files: [] };
  const journal = {
    boards: async () => [own],
    change: async (_: string, values: Partial<OwnBoard>) => {
      own = { ...own, ...values };
    },
  };
  return new CloudBoards({
    folder: {
      owner: 'ada/',
      list: async () => [...objects.keys()],
      upload: async (name, content) => void objects.set(name, content),
      download,
    },
    journal: journal as unknown as Journal,
    computer: { id, name: id },
    read: async (board) => ({ board, records: [], unknown: [], files: new Map() }),
  });
}

test('a board that is missing in the cloud is uploaded again', async () => {
  const objects = new Map<string, Blob>();
  const home = startComputer('home', objects);
  await home.look();
  await home.upload();
  const names = [...objects.keys()];
  expect(names).toHaveLength(2);
  objects.clear();
  await home.look();
  expect(await home.isBehind()).toBe(true);
  await home.upload();
  expect([...objects.keys()]).toEqual(names);
});

test('boards of another computer stay listed if its list can’t be downloaded', async () => {
  const objects = new Map<string, Blob>();
  const home = startComputer('home', objects);
  await home.look();
  await home.upload();
  let isBroken = false;
  const school = startComputer('school', objects, async (name) => {
    if (isBroken) throw new Error('HTTP status 500');
    return objects.get(name)!;
  });
  expect(await school.look()).toBeUndefined();
  isBroken = true;
  expect(await school.look()).toBeInstanceOf(Error);
  expect(school.others.map(({ name }) => name)).toEqual(['home']);
});
