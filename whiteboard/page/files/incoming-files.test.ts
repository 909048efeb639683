// @vitest-environment jsdom
import { afterEach, expect, test, vi } from 'vitest';
import { DocumentPreviewModule, type WhiteboardSDK } from '#whiteboard';
import { boardStore } from '../board/board-state.ts';
import { IncomingFiles } from './incoming-files.ts';

afterEach(() => void vi.restoreAllMocks());

/** A facade whose documents have a single page. */
function open() {
  const importDocument = vi.fn(async (_file: File) => {});
  const preview = { getNumberOfPages: () => 1, getPageThumbnail: async () => {}, getPageMetadata: async () => {} };
  const sdk = {
    import: { importDocument },
    internal: { wasmInstance: { makePdfPreview: async () => ({ ...preview, delete: () => {} }) } },
    settings: {},
    metadata: {},
    renderer: { zoomToFit: () => {} },
  } as unknown as WhiteboardSDK;
  const documentPreview = new DocumentPreviewModule(sdk);
  documentPreview.internal.initialize({ onChange: (state) => boardStore.setState({ documentPreview: state }) });
  return { files: new IncomingFiles(Object.assign(sdk, { documentPreview })), importDocument };
}

test('a document that can’t come keeps no other one away', async () => {
  vi.spyOn(console, 'warn').mockImplementation(() => {});
  const { files, importDocument } = open();
  importDocument.mockRejectedValueOnce(new Error('The store is full'));
  const pdf = (name: string) => ({ name, slice: () => ({ text: async () => '%PDF-1.7' }) }) as unknown as File;
  expect(await files.bring([pdf('first.pdf')])).toBe(false);
  expect(await files.bring([pdf('second.pdf')])).toBe(true);
  expect(importDocument.mock.calls.map(([{ name }]) => name)).toEqual(['first.pdf', 'second.pdf']);
  expect(boardStore.getState().fileProblems).toEqual([{ name: 'first.pdf', reason: 'other' }]);
});
