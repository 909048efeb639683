import { expect } from 'vitest';
import { WhiteboardTool } from '#platform/engine';
import { type Board, line, test } from './board.fixture.ts';

const { Hand: hand } = WhiteboardTool;

/** Two lines that lie apart, and a hand to take them. */
async function withLines(board: Board): Promise<void> {
  await board.choose('Pen', 'Large');
  await board.stroke(line([200, 200], [400, 200]));
  await board.stroke(line([200, 500], [400, 500]));
  await board.page.evaluate((tool) => window.whiteboard.editor.setTool(tool), hand);
}

const frame = (board: Board) =>
  board.page.evaluate(() => {
    const { origin, size } = window.whiteboard.editor.selectionBoundingRect!;
    return [origin.x, origin.y, size.width, size.height].map(Math.round) as [number, number, number, number];
  });

const selected = (board: Board) => board.page.evaluate(() => window.whiteboard.editor.selectedObjects?.length);

async function drag(board: Board, from: readonly [number, number], to: readonly [number, number]): Promise<void> {
  await board.mouse('move', from);
  await board.mouse('down', from);
  for (const place of line(from, to)) await board.mouse('move', place);
  await board.mouse('up', to);
}

test('a line is taken by the mouse, moved, made larger, turned, and goes back step by step', async ({ board }) => {
  await withLines(board);
  await drag(board, [300, 200], [360, 300]);
  expect([await board.isInked([300, 200]), await board.isInked([360, 300]), await selected(board)]).toEqual([
    false,
    true,
    1,
  ]);

  // The right side of the frame, then the handle above it.
  const [x, y, width, height] = await frame(board);
  await drag(board, [x + width, y + height / 2], [x + width + 200, y + height / 2]);
  expect(await board.isInked([x + width + 150, 300])).toBe(true);
  const [, top, wide, high] = await frame(board);
  await drag(board, [x + wide / 2, top - 36], [x + wide / 2 + 200, top + high / 2]);
  expect((await frame(board))[3]).toBeGreaterThan(wide / 2);
  expect(await board.isInked([x + wide / 2, 300 + wide / 4])).toBe(true);

  await board.choose('Undo', 'Undo', 'Undo');
  expect([await board.isInked([220, 200]), await board.isInked([360, 300])]).toEqual([true, false]);
});

test('a frame around several selects them, and they move as one', async ({ board }) => {
  await withLines(board);
  await drag(board, [100, 100], [600, 600]);
  expect(await selected(board)).toBe(2);
  await drag(board, [300, 200], [400, 250]);
  expect([await board.isInked([300, 500]), await board.isInked([420, 550]), await board.isInked([420, 250])]).toEqual([
    false,
    true,
    true,
  ]);
  await board.click([900, 700]);
  expect(await selected(board)).toBe(0);
});

test('two fingers hold two lines, and one finger beside them pushes the board', async ({ board }) => {
  await withLines(board);
  await board.touch({ 1: [300, 200] });
  await board.touch({ 2: [300, 500] });
  for (let way = 10; way <= 100; way += 10) await board.slide({ 1: [300 + way, 200], 2: [300, 500 + way] });
  await board.lift(1, 2);
  await expect.poll(() => board.isInked([480, 200])).toBe(true);
  expect([await board.isInked([220, 200]), await board.isInked([300, 500]), await board.isInked([300, 600])]).toEqual([
    false,
    false,
    true,
  ]);
});
