import { beforeAll, expect, test, vi } from 'vitest';
import { readProjectFile, writeProjectFile } from '../file/project-file.ts';
import { cameraWith, type Playback } from '../kinds/film.ts';
import type { Kind } from '../kinds/kind.ts';
import { placeholder } from '../kinds/placeholder.ts';
import { shape } from '../kinds/shape.ts';
import { runWithoutScreen } from '../no-screen.fixture.ts';
import type { BoardRecord, CameraRecord, PlaceholderRecord, ShapeRecord } from '../records/index.ts';
import { GraphicObjectKind, ImportFit, PlaceholderType, WhiteboardTool } from '../vocabulary.ts';
import { Display } from './display.ts';
import { Engine } from './engine.ts';

beforeAll(runWithoutScreen);

const slide = { kind: 'slide', id: 'slide', order: 0 };
const spoken = {
  kind: 'recording',
  id: 'recording-slide',
  slide: 'slide',
  framesPerSecond: 30,
  clips: [{ source: 0, duration: 90 }],
  events: {},
  sounds: {},
};

test.each<[string, BoardRecord[], unknown[], boolean]>([
  ['an empty slide', [slide], [], true],
  ['a recorded voice without drawings', [slide, spoken], [], false],
  ['an object of an unknown kind', [slide], [{ kind: 'hologram', id: 'h', slide: 'slide' }], false],
  ['an object on a missing slide', [{ kind: 'group', id: 'g', slide: 'odd', order: 1 } as never], [], false],
])('a board counts as empty only without content, and is saved whole: %s', async (_, records, unknown, isEmpty) => {
  const file = await writeProjectFile({ records, unknown });
  const context = await new Engine().startFromFile({ file, display: new Display('none') });
  expect(context.isEmpty).toBe(isEmpty);
  const saved = await readProjectFile(await context.export());
  expect(saved.records).toEqual(expect.arrayContaining(records));
  expect(saved.unknown).toEqual(unknown);
});

test('converting a file doesn’t affect media on the open board', async () => {
  const engine = new Engine();
  const multimedia = vi.fn();
  engine.addDomains({ multimedia });
  const display = new Display('none');
  await engine.startNewFile({ name: '', display });
  const file = await writeProjectFile({ records: [slide] });
  engine.FS.writeFile('/board.zenthra', new Uint8Array(await file.arrayBuffer()));
  const output = await engine.convertToZenthra('/board.zenthra', display);
  expect((await readProjectFile(engine.FS.open(output, ''))).records).toContainEqual(slide);
  expect(multimedia).toHaveBeenCalledTimes(1);
});

test('one undo restores a placeholder that was replaced by two objects', async () => {
  const engine = new Engine();
  engine.kinds.register(placeholder as Kind);
  const { import: importer, editor } = await engine.startNewFile({ name: '', display: new Display('none') });
  const wanted = {
    type: { value: GraphicObjectKind.Placeholder },
    fit: { value: ImportFit.None },
    shouldActivate: false,
  };
  const [photos, sounds] = [PlaceholderType.Photos, PlaceholderType.Audio].map((placeholderType) => ({
    ...wanted,
    placeholderType,
  }));
  const accepted = () => {
    editor.selection.selectAll(false);
    return editor.selectedObjects?.map(
      ({ uniqueId }) => (editor.selection.getObjectMetadataFor(uniqueId) as PlaceholderRecord).accepts,
    );
  };
  await importer.add([photos!]);
  await importer.addAndReplacePlaceholder([sounds!, sounds!], editor.selectedObjects![0]!.uniqueId);
  expect(accepted()).toEqual([PlaceholderType.Audio, PlaceholderType.Audio]);
  editor.undo();
  expect(accepted()).toEqual([PlaceholderType.Photos]);
});

test('a shape added by keyboard doesn’t cover the previous one', async () => {
  const engine = new Engine();
  engine.kinds.register(shape as Kind);
  const context = await engine.startNewFile({ name: '', display: new Display('none') });
  const { editor } = context;
  for (let count = 0; count < 2; count += 1) {
    editor.tool = { value: WhiteboardTool.AddShape };
    context.tryPerformingKeyboardShortcutFor({ keys: context.keyboard.returnKey(), modifiers: { value: 0 } });
  }
  editor.selection.selectAll(false);
  const recordOf = (id: string) => editor.selection.getObjectMetadataFor(id) as ShapeRecord;
  const places = editor.selectedObjects!.map(({ uniqueId }) => String(recordOf(uniqueId).transform));
  expect(new Set(places).size).toBe(2);
});

test('undo doesn’t revert a change of the board’s name', async () => {
  const context = await new Engine().startNewFile({ name: '', display: new Display('none') });
  expect([context.rename('Fractions'), context.editor.canUndo]).toEqual([true, false]);
  context.editor.undo();
  expect(context.metadata.name).toBe('Fractions');
});

test('what others add to a removed slide stays there, but is no content', async () => {
  const context = await new Engine().startNewFile({ name: '', display: new Display('none') });
  const slide = context.slides.add()!;
  context.slides.remove([slide]);
  const late = { kind: 'group', id: 'late', slide, order: 1 } as BoardRecord;
  context.receive({ time: Date.now() + 1000, author: 'pupil', changes: [{ type: 'put', record: late }] });
  expect([context.record('late') !== undefined, context.isEmpty]).toEqual([true, true]);
});

test('undo returns to the previous board only when no step is left on this one', async () => {
  const engine = new Engine();
  engine.kinds.register(shape as Kind);
  const context = await engine.startNewFile({ name: '', display: new Display('none') });
  const { editor } = context;
  const goBack = vi.fn();
  editor.undoOpening = goBack;
  editor.tool = { value: WhiteboardTool.AddShape };
  context.tryPerformingKeyboardShortcutFor({ keys: context.keyboard.returnKey(), modifiers: { value: 0 } });
  editor.undo();
  expect([context.isEmpty, editor.canUndo, goBack.mock.calls.length]).toEqual([true, true, 0]);
  editor.undo();
  expect(goBack).toHaveBeenCalledOnce();
});

test('a new camera stays off unless it is set to start at once', async () => {
  const engine = new Engine();
  engine.kinds.register(cameraWith({ playerOf: () => undefined } as unknown as Playback) as Kind);
  engine.addDomains({ multimedia: (project) => void Object.assign(project, { players: {} }) as never });
  const { import: importer, editor } = await engine.startNewFile({ name: '', display: new Display('none') });
  const add = async (shouldActivate: boolean) => {
    const type = { value: GraphicObjectKind.VideoFromCamera };
    await importer.add([{ type, fit: { value: ImportFit.None }, placeholderType: 0, shouldActivate }]);
    const { client } = editor.selection.getObjectMetadataFor(editor.selectedObjects![0]!.uniqueId) as CameraRecord;
    return client !== '';
  };
  expect([await add(false), await add(true)]).toEqual([false, true]);
  engine.settings().forceActivateNewCameraVideo = true;
  expect(await add(false)).toBe(true);
});

test('the controls follow what others do a few times a second, and at once on a selected object', async () => {
  const context = await new Engine().startNewFile({ name: '', display: new Display('none') });
  const look = {
    lineType: 2,
    color: '#000000',
    thickness: 2,
    hardness: 1,
    input: 1,
    samples: [0, 0, 0, 1, 9, 9, 9, 1],
  };
  const receive = (change: object) => context.receive({ time: context.time + 1, author: 'ben', changes: [change] });
  const put = (id: string, order: number) =>
    receive({ type: 'put', record: { kind: 'stroke', id, order, slide: context.slides.currentId, ...look } });
  vi.useFakeTimers();
  try {
    const refresh = vi.spyOn(context.actions, 'refresh');
    for (let order = 1; order <= 100; order++) {
      put(`line-${order}`, order);
      vi.advanceTimersByTime(10);
    }
    expect(refresh.mock.calls.length).toBeLessThan(15);
    vi.runAllTimers();
    context.editor.selection.selectAll(false);
    refresh.mockClear();
    for (const value of ['#ff0000', '#0000ff']) receive({ type: 'set', id: 'line-7', field: 'color', value });
    expect(refresh).toHaveBeenCalledTimes(2);
  } finally {
    vi.useRealTimers();
  }
});
