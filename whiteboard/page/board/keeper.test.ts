import { expect, test, vi } from 'vitest';
import { Keeper, type KeepingState } from './keeper.ts';

const bytes = (text: string) => new TextEncoder().encode(text);

/** A board that is a text, kept by a host that can fail. */
function keepBoard({ kept, problem }: { kept?: string; problem?: string } = {}) {
  const room = {
    board: '',
    kept,
    problem,
    replaces: vi.fn(async () => false),
    retries: vi.fn(async () => true),
    said: [] as KeepingState[],
    whileSaving: vi.fn(),
  };
  const fail = () => {
    if (room.problem) throw new Error(room.problem);
  };
  const keeper = new Keeper({
    host: {
      readBoard: async () => (room.kept === undefined ? undefined : bytes(room.kept)),
      saveBoard: async (board) => {
        fail();
        room.kept = new TextDecoder().decode(board);
        room.whileSaving();
      },
      forgetBoard: async () => {
        fail();
        room.kept = undefined;
      },
    },
    document: {
      open: async (file) => {
        const text = new TextDecoder().decode(file);
        if (text === 'broken') throw new Error('What is this?');
        room.board = text + room.board;
      },
      write: async () => (room.board ? bytes(room.board) : undefined),
    },
    questions: { retry: room.retries, replace: room.replaces },
    tell: (state) => room.said.push(state),
  });
  const draw = (text: string) => {
    room.board += text;
    keeper.changed();
  };
  return { room, keeper, draw };
}

test('what is drawn before the kept board is there is kept with it, and an empty board is none', async () => {
  const { room, keeper, draw } = keepBoard({ kept: 'old' });
  const opened = keeper.open();
  draw('new');
  expect(await keeper.save()).toBe(true);
  await opened;
  expect(room.kept).toBe('oldnew');
  room.board = '';
  keeper.changed();
  await keeper.close();
  expect(room.kept).toBeUndefined();
});

test('a board that can’t be saved is asked for until it can, or until the teacher gives it up', async () => {
  const { room, keeper, draw } = keepBoard();
  await keeper.open();
  room.problem = 'The disk is full';
  draw('new');
  expect(await keeper.save()).toBe(false);
  room.retries.mockImplementation(async () => {
    room.problem = undefined;
    return true;
  });
  await keeper.close();
  expect(room.retries).toHaveBeenCalledExactlyOnceWith('The disk is full');
  expect(room.kept).toBe('new');
  room.problem = 'The disk is full';
  room.retries.mockImplementation(async () => false);
  draw('er');
  await keeper.close();
  expect(room.kept).toBe('new');
});

test('nothing takes the place of a board that can’t be read before the teacher says so', async () => {
  const { room, keeper, draw } = keepBoard({ kept: 'broken' });
  await keeper.open();
  draw('a');
  await keeper.save();
  draw('b');
  await keeper.save();
  expect(room.kept).toBe('broken');
  expect(room.replaces).toHaveBeenCalledOnce();
  room.replaces.mockResolvedValue(true);
  await keeper.close();
  expect(room.kept).toBe('ab');
});

test('what is drawn while the last save is being written is kept too', async () => {
  const { room, keeper, draw } = keepBoard();
  await keeper.open();
  draw('one');
  room.whileSaving.mockImplementationOnce(() => draw('two'));
  await keeper.close();
  expect(room.kept).toBe('onetwo');
});
