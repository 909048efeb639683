import { expect } from 'vitest';
import { GraphicObjectKind, MeasurementSystem, WhiteboardTool } from '#platform/engine';
import { type Board, line, test } from './board.fixture.ts';

/** The contents of the canvas as a text that can be compared. */
function pictureOf(board: Board): Promise<string> {
  return board.page.evaluate(
    () =>
      new Promise<string>((resolve) =>
        requestAnimationFrame(() =>
          requestAnimationFrame(() =>
            resolve(document.querySelector<HTMLCanvasElement>('canvas#whiteboard-canvas')!.toDataURL()),
          ),
        ),
      ),
  );
}

test('instruments change their units as soon as the setting changes', async ({ board }) => {
  await board.page.evaluate(() => window.whiteboard.import.insertRuler());
  const pictures = new Set<string>();
  for (const system of Object.values(MeasurementSystem)) {
    await board.page.evaluate((system) => window.whiteboard.settings.setMeasurementSystem(system), system);
    pictures.add(await pictureOf(board));
  }
  expect(pictures.size).toBe(3);
});

test('objects that are copied when dragged show an icon, unless it is turned off', async ({ board }) => {
  await board.choose('Pen', 'Large');
  await board.stroke(line([200, 200], [400, 200]));
  await board.page.evaluate((hand) => {
    window.whiteboard.editor.setTool(hand);
    window.whiteboard.actions.selectAll();
  }, WhiteboardTool.Hand);
  const { x, y } = await board.page.evaluate(() => {
    const { origin, size } = window.whiteboard.editor.selectionBoundingRect!;
    window.whiteboard.actions.dragACopy(true);
    window.whiteboard.actions.deselectAll();
    return { x: Math.round(origin.x + size.width) + 9, y: Math.round(origin.y) };
  });
  expect(await board.isInked([x, y])).toBe(true);
  await board.page.evaluate(() => window.whiteboard.settings.setShouldShowDragACopyIcon(false));
  expect(await board.isInked([x, y])).toBe(false);
});

test('in zoom mode, the Pen tool moves the board instead of drawing', async ({ board }) => {
  await board.choose('Pen', 'Large');
  await board.stroke(line([200, 200], [400, 200]));
  await board.page.evaluate(() => {
    window.whiteboard.toolConfig.setIsZoomEnabled(true);
    window.whiteboard.toolConfig.setIsZoomMode(true);
  });
  await board.stroke(line([300, 300], [300, 400]));
  expect([await board.isInked([300, 200]), await board.isInked([300, 300]), await board.isInked([300, 350])]).toEqual([
    false,
    true,
    false,
  ]);
  await board.page.evaluate(() => window.whiteboard.toolConfig.setIsZoomMode(false));
  await board.stroke(line([300, 500], [400, 500]));
  expect(await board.isInked([350, 500])).toBe(true);
});

test('the recording frame follows the zoom while that setting is on', async ({ board }) => {
  const { content, fitted } = await board.page.evaluate(() => {
    const { actions, renderer } = window.whiteboard;
    const looked = () => Math.round(renderer.interfaceZoom * 100);
    actions.toggleCameraIsFollowingZoom(true);
    actions.zoomIn();
    actions.zoomIn();
    const content = looked();
    actions.toggleCameraIsFollowingZoom(false);
    actions.resetZoom();
    actions.zoomToFitCamera();
    return { content, fitted: looked() };
  });
  expect(content).toBeGreaterThan(100);
  expect(Math.abs(fitted - content)).toBeLessThan(2);
});

test('an object that replaces a placeholder has the same centre', async ({ board }) => {
  const [before, after] = await board.page.evaluate(async (kind) => {
    const { editor, import: importer } = window.whiteboard;
    const middle = () => {
      const { origin, size } = editor.selectionBoundingRect!;
      return [origin.x + size.width / 2, origin.y + size.height / 2].map(Math.round);
    };
    await importer.insertPlaceholder();
    editor.selectAll();
    const before = middle();
    const [placeholder] = editor.selectedObjects!;
    await importer.insertGraphicObjectsForPlaceholder([{ type: kind }], placeholder!.uniqueId);
    editor.selectAll();
    return [before, middle()];
  }, GraphicObjectKind.StickyNote);
  expect(after).toEqual(before);
});
