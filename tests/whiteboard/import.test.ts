import { expect } from 'vitest';
import type { Board } from './board.fixture.ts';
import { test } from './board.fixture.ts';
import { makePdf } from './files.fixture.ts';

/** Runs with a document of some pages as a file of the page. */
async function withDocument<Result>(
  board: Board,
  pages: number,
  work: (file: File) => Promise<Result>,
): Promise<Result> {
  const text = Buffer.from(await makePdf(pages)).toString('base64');
  const file = await board.page.evaluateHandle(async (text) => {
    const answer = await fetch(`data:application/pdf;base64,${text}`);
    return new File([await answer.arrayBuffer()], 'Book.pdf');
  }, text);
  return board.page.evaluate(work as (file: File) => Promise<Result>, file);
}

test('imported files get unique paths in the engine, and leave no temporary files', async ({ board }) => {
  const seen = await board.page.evaluate(async () => {
    const { FS } = window.whiteboard.internal.wasmInstance!;
    const paths: string[] = [];
    const write = FS.writeFile.bind(FS);
    FS.writeFile = (path, bytes) => {
      paths.push(path);
      write(path, bytes);
    };
    const isThere = (path: string) => {
      try {
        return FS.readFile(path).length >= 0;
      } catch {
        return false;
      }
    };
    const file = () => new File(['مرحبا 👋\nthere'], '../a\\b/letter.txt');
    await window.whiteboard.import.importFiles([file(), file()]);
    const broken = await window.whiteboard.import.importFile(new File(['{\\rtf'], 'x/y.rtf')).catch(String);
    const unknown = await window.whiteboard.import.importFile(new File([new Uint8Array(9)], 'x')).catch(String);
    return {
      texts: window.whiteboard.editor.selectionPlainText,
      failures: [broken, unknown].filter((each) => typeof each === 'string').length,
      areApart: new Set(paths).size === paths.length,
      haveSeparators: paths.some((path) => /[\\/]/.test(path)),
      left: paths.filter(isThere),
    };
  });
  expect(seen).toEqual({
    texts: 'مرحبا 👋\nthere',
    failures: 2,
    areApart: true,
    haveSeparators: false,
    left: [],
  });
});

test('a preview closed while it opens stays closed, and a repeated request imports its pages once', async ({
  board,
}) => {
  const states = await withDocument(board, 5, async (file) => {
    const { documentPreview, slides, import: importer } = window.whiteboard;
    const opening = documentPreview.startFilePreview(file);
    documentPreview.closeFilePreview();
    await opening;
    const closed = [documentPreview.hasPreview, documentPreview.isLoading];

    await documentPreview.startFilePreview(file);
    const second = await documentPreview.startFilePreview(file).catch((error: Error) => error.message);
    documentPreview.setPageRangeString('2-3');
    const importDocument = importer.importDocument.bind(importer);
    importer.importDocument = () => Promise.reject(new Error('No room'));
    const failure = await documentPreview.importPreviewedDocument().catch((error: Error) => error.message);
    const afterFailure = [documentPreview.hasPreview, documentPreview.isLoading];
    importer.importDocument = importDocument;
    await Promise.all([documentPreview.importPreviewedDocument(), documentPreview.importPreviewedDocument()]);
    return { closed, second, failure, afterFailure, hasPreview: documentPreview.hasPreview, slides: slides.count };
  });
  expect(states).toEqual({
    closed: [false, false],
    second: 'Document preview already loaded. Close current before loading another.',
    failure: 'No room',
    afterFailure: [true, false],
    hasPreview: false,
    slides: 2,
  });
});

test('document pages can be browsed in a preview, and imported into a placeholder with locks', async ({ board }) => {
  const seen = await withDocument(board, 10, async (file) => {
    const { documentPreview, import: importer, editor, settings, slides } = window.whiteboard;
    settings.setAddSnapRotationToNewDocuments(true);
    await importer.insertPlaceholder({ size: { width: 400, height: 300 } });
    const placeholder = editor.selectedObjects![0]!.uniqueId;
    await documentPreview.startFilePreview(file, placeholder);
    const window1 = documentPreview.visiblePages.map(({ pageNumber }) => pageNumber);
    documentPreview.showNextVisiblePage(10);
    const window2 = documentPreview.visiblePages.map(({ pageNumber }) => pageNumber);
    const moves = [documentPreview.canShowNextPage, documentPreview.canShowPreviousPage];
    documentPreview.setImportMode(0);
    const mode = documentPreview.importMode;
    documentPreview.setPageRangeString('1-3, 5');
    documentPreview.toggleImportLockOption('scaleLocked');
    await documentPreview.importPreviewedDocument();
    const pages = editor.selectedObjects!.map(
      ({ uniqueId }) => editor.getObjectMetadataFor(uniqueId) as Record<string, unknown>,
    );
    return {
      window1,
      window2,
      moves,
      mode,
      slides: slides.count,
      pages: pages.map(({ page, scaleLocked, rotationSnappingEnabled }) => [
        page,
        scaleLocked,
        rotationSnappingEnabled,
      ]),
    };
  });
  expect(seen).toEqual({
    window1: [1, 2, 3, 4],
    window2: [7, 8, 9, 10],
    moves: [false, true],
    mode: 1,
    slides: 1,
    pages: [0, 1, 2, 4].map((page) => [page, true, true]),
  });
});

test('a text file can be converted to a board, and a lesson in an old format is refused', async ({ board }) => {
  const answers = await board.page.evaluate(async () => {
    const sdk = window.whiteboard;
    const converted = await sdk.convertToZenthra(new File(['A text'], 'Unit 3.final.txt'));
    const older = () => new File(['lesson'], 'Unit 3.plexio');
    const failures = await Promise.all([
      sdk.convertToZenthra(older()).catch((error: Error) => error.message),
      sdk.import.importFile(older()).catch((error: Error) => error.message),
    ]);
    sdk.unloadProject();
    await sdk.startFromFile(converted);
    sdk.actions.selectAll();
    return { name: converted.name, failures, text: sdk.editor.selectionPlainText };
  });
  const failure = 'Cannot convert .plexio file, conversion failed.';
  expect(answers).toEqual({ name: 'Unit 3.zenthra', failures: [failure, failure], text: 'A text' });
});
