/*
 * Checks how the import module turns options and files into calls of the engine. The engine is a
 * set of mocks, but the file system is the real class, so the tests also see whether the bytes are
 * written before the engine is called. A test opens its own module, calls it, and compares the
 * recorded arguments.
 */
import { expect, test, vi } from 'vitest';
import { DocumentImportMode, type FileToImport, PlaceholderType } from '#platform/engine';
import { FileSystem } from '../../platform/engine/api/file-system.ts';
import { ImportModule } from './import.ts';

/** Opens the module with an engine that only records the calls, and the bytes that it finds in the files. */
function open() {
  const FS = new FileSystem();
  // Reads during the call, because the module deletes the files as soon as the engine's promise
  // settles.
  const read = ({ filePath }: FileToImport) => new TextDecoder().decode(FS.readFile(filePath));
  const engine = {
    fileExtensionForCustomClipboardType: 'zselection',
    add: vi.fn(async () => {}),
    importProject: vi.fn(async () => {}),
    import: vi.fn(async (files: readonly FileToImport[]) => files.map(read)),
    importAndReplacePlaceholder: vi.fn(async (files: readonly FileToImport[], _placeholder: string) => files.map(read)),
  };
  const module = new ImportModule();
  module.internal.initialize({ context: { import: engine }, engine: { FS } } as never);
  return { module, engine };
}

// With no type, the module takes the size for photos. That type and `NewVideo` have no entry of
// their own, so both get 300 × 200.
test.each([
  [undefined, 300, 200],
  [PlaceholderType.NewVideo, 300, 200],
  [PlaceholderType.Document, 400, 300],
  [PlaceholderType.Clipart, 300, 300],
  [PlaceholderType.Audio, 400, 80],
])('a placeholder of type %s has the size %i × %i, unless another is given', async (placeholderType, width, height) => {
  const { module, engine } = open();
  await module.insertPlaceholder({ placeholderType });
  await module.insertPlaceholder({ placeholderType, size: { width: 7, height: 8 } });
  const record = { type: { value: 0 }, fit: { value: 0 }, placeholderType: placeholderType ?? PlaceholderType.Photos };
  expect(engine.add.mock.calls).toEqual([
    [[{ ...record, shouldActivate: false, size: { width, height } }]],
    [[{ ...record, shouldActivate: false, size: { width: 7, height: 8 } }]],
  ]);
});

test('each page of a document gets its own slide, except in a placeholder', async () => {
  const { module, engine } = open();
  const file = new File(['pages'], 'Book.pdf');
  const { SeparateSlides, Grid, Vertical } = DocumentImportMode;
  await module.importDocument(file, { pageNumbers: [0, 2] });
  // `SeparateSlides` is treated like no mode at all and becomes `Grid`, since the pages can't
  // leave the placeholder's slide.
  for (const mode of [undefined, SeparateSlides, Vertical]) {
    await module.importDocumentForPlaceholder(file, 'place', { mode });
  }
  expect(engine.import.mock.calls[0]![0]).toMatchObject([{ mode: { value: SeparateSlides }, pageNumbers: [0, 2] }]);
  const modes = engine.importAndReplacePlaceholder.mock.calls.map(([[record], place]) => [record!.mode!.value, place]);
  expect(modes).toEqual([Grid, Grid, Vertical].map((mode) => [mode, 'place']));
});

test('the option to import onto a new slide has no effect on copied selections and boards', async () => {
  const { module, engine } = open();
  await module.importCustomClipboardData(new Uint8Array([65]), { forNewSlide: true });
  const [[[record]]] = engine.import.mock.calls as [[[FileToImport]]];
  // The name is made from a random UUID and the engine's extension. The given true for
  // `forNewSlide` is overridden.
  expect(record).toMatchObject({ fileName: expect.stringMatching(/^[\da-f-]{36}\.zselection$/), forNewSlide: false });
  // Byte 65 is the letter A. The file is gone by now, but the mock read it while it was there.
  expect(await engine.import.mock.results[0]!.value).toEqual(['A']);
  // Endings are compared in lower case, so the capitals still mark a board.
  const boards = ['Lesson.iwb', 'LESSON.ZENTHRA'].map((name) => new File([], name));
  for (const board of boards) await module.importFile(board, { forNewSlide: true });
  expect(engine.importProject.mock.calls).toEqual(boards.map((board) => [board]));
});

test('a video too large for a board is refused without being read', async () => {
  const { module, engine } = open();
  const film = Object.assign(new File([], 'Trip.mp4'), { arrayBuffer: vi.fn() });
  // `size` has a getter and no setter in `File`, so `Object.assign` would throw for it.
  Object.defineProperty(film, 'size', { value: 3e9 });
  await expect(module.importFile(film)).rejects.toMatchObject({ reason: 'tooLarge' });
  expect(film.arrayBuffer).not.toHaveBeenCalled();
  expect(engine.import).not.toHaveBeenCalled();
});

test('without an open project, nothing is imported', async () => {
  const { module, engine } = open();
  module.internal.destroy();
  // A text file and a board take different paths in `importFile`, and both have to stop.
  await module.importFiles([new File(['text'], 'a.txt'), new File([], 'Lesson.zenthra')]);
  await module.insertTextBlock();
  for (const call of [engine.import, engine.importProject, engine.add]) expect(call).not.toHaveBeenCalled();
  expect(module.fileExtensionForCustomClipboardType).toBe('');
});
