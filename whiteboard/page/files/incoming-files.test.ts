// @vitest-environment jsdom
import { afterEach, beforeEach, expect, test, vi } from 'vitest';
import { DocumentPreviewModule, type WhiteboardSDK } from '#whiteboard';
import { boardStore } from '../board/board-state.ts';
import { IncomingFiles } from './incoming-files.ts';

beforeEach(() => {
  vi.spyOn(console, 'warn').mockImplementation(() => {});
  boardStore.setState({ fileProblems: [] });
});
afterEach(() => void vi.restoreAllMocks());

/** Opens the importer with a facade whose documents have a single page. */
function open() {
  const importDocument = vi.fn(async (_file: File, _options: object) => {});
  const importFile = vi.fn(async (file: File) => void (await file.text()));
  const preview = { getNumberOfPages: () => 1, getPageThumbnail: async () => {}, getPageMetadata: async () => {} };
  const sdk = {
    import: { importDocument, importFile },
    internal: { wasmInstance: { makePdfPreview: async () => ({ ...preview, delete: () => {} }) } },
    settings: {},
    metadata: {},
    renderer: { zoomToFit: () => {}, visibleModelRect: () => undefined },
  } as unknown as WhiteboardSDK;
  const documentPreview = new DocumentPreviewModule(sdk);
  documentPreview.internal.initialize({ onChange: (state) => boardStore.setState({ documentPreview: state }) });
  return { files: new IncomingFiles(Object.assign(sdk, { documentPreview })), importDocument, importFile };
}

test('a document that can’t be imported doesn’t block the next one', async () => {
  const { files, importDocument } = open();
  importDocument.mockRejectedValueOnce(new Error('The store is full'));
  const pdf = (name: string) => fileOf(name, async () => '%PDF-1.7');
  expect(await files.bring([pdf('first.pdf')])).toBe(false);
  expect(await files.bring([pdf('second.pdf')])).toBe(true);
  expect(importDocument.mock.calls.map(([{ name }]) => name)).toEqual(['first.pdf', 'second.pdf']);
  // A page with a slide of its own stays under what is written on it.
  expect(importDocument.mock.lastCall?.[1]).toMatchObject({ lockOptions: { transformationLocked: true } });
  expect(boardStore.getState().fileProblems).toEqual([{ name: 'first.pdf', reason: 'other' }]);
});

test('a folder among the files is reported as a problem, and the other files are imported', async () => {
  const { files, importFile } = open();
  const folder = fileOf('Pictures', () => Promise.reject(new DOMException('It is a folder', 'NotFoundError')));
  expect(await files.bring([folder, fileOf('letter.txt', async () => 'Dear all')])).toBe(false);
  expect(importFile).toHaveBeenCalledTimes(2);
  expect(boardStore.getState().fileProblems).toEqual([{ name: 'Pictures', reason: 'other' }]);
});

function fileOf(name: string, text: () => Promise<string>): File {
  return { name, text, slice: () => ({ text }) } as unknown as File;
}
