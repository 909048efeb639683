import { expect } from 'vitest';
import { WhiteboardTool } from '#platform/engine';
import { type Board, line, test } from './board.fixture.ts';

const { Hand: hand } = WhiteboardTool;

/** Draws two lines and chooses the Select tool. */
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

test('a line can be moved, resized and rotated by mouse, and each step is undone separately', async ({ board }) => {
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

test('dragging a frame around several objects selects them, and they move together', async ({ board }) => {
  await withLines(board);
  await drag(board, [100, 100], [600, 600]);
  expect(await selected(board)).toBe(2);
  await drag(board, [250, 200], [350, 250]);
  expect([await board.isInked([300, 500]), await board.isInked([420, 550]), await board.isInked([420, 250])]).toEqual([
    false,
    true,
    true,
  ]);
  await board.click([900, 700]);
  expect(await selected(board)).toBe(0);
});

test('two fingers can move two lines at the same time', async ({ board }) => {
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

test('the actions of a selection are offered only where they apply, and undone in one step', async ({ board }) => {
  await withLines(board);
  const steps = await board.page.evaluate(() => {
    const { actions, editor, context } = window.whiteboard;
    const engine = context!.engine!;
    const seen: Record<string, unknown> = {};
    const places = () => {
      const { origin, size } = editor.selectionBoundingRect!;
      return [origin.x, origin.y, size.width, size.height].map(Math.round);
    };
    seen.offered = [actions.getState().canGroup, actions.getState().canDuplicate, actions.getState().canSelectAll];
    actions.selectAll();
    seen.selected = [
      actions.getState().canGroup,
      actions.getState().canUngroup,
      actions.getState().toggleShadowVisibility,
    ];
    actions.group();
    seen.grouped = editor.selectedObjects?.map(({ type }) => type);
    editor.deselectAll();
    editor.selectOrDeselectAt({ x: 300, y: 200 });
    seen.whole = places()[3]! > 250;
    actions.ungroup();
    const before = places();
    actions.alignMinY();
    seen.aligned = places()[3]! < 50;
    editor.undo();
    seen.undone = places().join() === before.join();
    actions.duplicate();
    seen.copies = editor.selectedObjects?.length;
    actions.setBorderColor({ red: 255, green: 0, blue: 0, alpha: 255 });
    seen.color = actions.getState().setBorderColor;
    actions.toggleLockTransformation();
    const lying = places().join();
    actions.rotateLeft();
    seen.locked = places().join() === lying && actions.getState().toggleLockTransformation;
    seen.keys = engine.tryPerformingKeyboardShortcutFor({ keys: '\b', modifiers: { value: 0 } });
    seen.left = engine.tryPerformingKeyboardShortcutFor({ keys: '\b', modifiers: { value: 0 } });
    actions.setLink('javascript:alert(1)');
    actions.selectAll();
    actions.setLink('javascript:alert(1)');
    seen.link = actions.getState().setLink;
    actions.setLink('example.org');
    seen.goodLink = actions.getState().setLink;
    return seen;
  });
  expect(steps).toEqual({
    offered: [false, false, true],
    selected: [true, false, false],
    grouped: ['RZGraphicObjectFamily'],
    whole: true,
    aligned: true,
    undone: true,
    copies: 2,
    color: { red: 255, green: 0, blue: 0, alpha: 255 },
    locked: true,
    keys: true,
    left: false,
    link: '',
    goodLink: 'https://example.org',
  });
});

test('lines that fingers held during a change of tools can be dragged again afterwards', async ({ board }) => {
  await withLines(board);
  const choose = (tool: WhiteboardTool) => board.page.evaluate((each) => window.whiteboard.editor.setTool(each), tool);
  /** Puts a finger on each line and moves them apart. The second line lies `below` its first place. */
  const pull = async (way: number, below = 0) => {
    await board.touch({ 1: [300, 200] });
    await board.touch({ 2: [300, 500 + below] });
    for (let each = 10; each <= way; each += 10) {
      await board.slide({ 1: [300 + each, 200], 2: [300, 500 + below + each] });
    }
  };
  await pull(20);
  await choose(WhiteboardTool.Pen);
  await choose(hand);
  await board.lift(1, 2);
  await pull(100, 20);
  await board.lift(1, 2);
  await expect.poll(() => board.isInked([490, 200])).toBe(true);
  await expect.poll(() => board.isInked([250, 620])).toBe(true);
  expect(await board.isInked([220, 200])).toBe(false);
});

test('an empty shape can be dragged unless it is locked, and a double click selects it in the background', async ({
  board,
}) => {
  const { page } = board;
  await page.evaluate((tool) => {
    const { toolConfig, editor } = window.whiteboard;
    toolConfig.setIsZoomEnabled(true);
    toolConfig.setShapeFillColorHex('#00000000');
    toolConfig.setShapeBorderWidth(4);
    editor.setTool(tool);
  }, WhiteboardTool.AddShape);
  await drag(board, [200, 200], [500, 400]);
  await page.evaluate((tool) => window.whiteboard.editor.setTool(tool), hand);
  await board.click([900, 700]);
  await board.click([200, 300]);
  expect(await selected(board)).toBe(1);
  await drag(board, [350, 300], [450, 300]);
  expect([await board.isInked([200, 300]), await board.isInked([300, 300])]).toEqual([false, true]);
  // A mouse points exactly: this is beside the line.
  await board.click([311, 350]);
  expect(await selected(board)).toBe(0);

  await board.click([300, 300]);
  await page.evaluate(() => window.whiteboard.actions.toggleLockTransformation(true));
  const place = () => page.evaluate(() => window.whiteboard.renderer.interfacePointFromModelPoint({ x: 0, y: 0 })!.x);
  const before = await place();
  await board.touch({ 1: [300, 300] });
  for (let way = 10; way <= 100; way += 10) await board.slide({ 1: [300 + way, 300] });
  await board.lift(1);
  await expect.poll(() => board.isInked([400, 300])).toBe(true);
  expect((await place()) - before).toBeCloseTo(100, -1);

  await page.evaluate(() => {
    window.whiteboard.actions.toggleBackground(true);
    window.whiteboard.editor.deselectAll();
  });
  await board.click([400, 300]);
  expect(await selected(board)).toBe(0);
  await page.waitForTimeout(600);
  await page.mouse.dblclick(400, 300);
  expect(await selected(board)).toBe(1);
});

test('the shadow of a translucent sticky note isn’t visible through its paper', async ({ board }) => {
  const { x, y, width } = await board.page.evaluate(async () => {
    const { actions, editor, import: importer } = window.whiteboard;
    await importer.insertStickyNote();
    editor.selectAll();
    actions.setAlpha(0.5);
    actions.toggleShadowVisibility(false);
    const { origin, size } = editor.selectionBoundingRect!;
    return { ...origin, ...size };
  });
  const middle = [x + width / 2, y + width / 2] as const;
  // Beside the paper, and between two handles of the selection.
  const beside = [x - 4, y + width / 4] as const;
  await expect.poll(() => board.isInked(beside)).toBe(false);
  const paper = await board.colorAt(middle);
  await board.page.evaluate(() => window.whiteboard.actions.toggleShadowVisibility(true));
  await expect.poll(() => board.isInked(beside)).toBe(true);
  expect(await board.colorAt(middle)).toEqual(paper);
});
