import { type Point, pause } from '#common';
import type { ImportError } from '#platform/engine';
import { DocumentImportMode, type WhiteboardSDK } from '#whiteboard';
import { boardStore } from '../board/board-state.ts';
import { chooseFiles, videoTypes } from './choose-files.ts';
import { placesInView } from './places-in-view.ts';

/** Why a file couldn't be imported. The page has a text for each reason. */
export type FileProblem =
  | Exclude<ImportError['reason'], 'cancelled'>
  | 'cameraForbidden'
  | 'cameraMissing'
  | 'clipboardForbidden'
  | 'copiedTooLarge'
  | 'empty'
  | 'engineFailed'
  | 'incomplete'
  | 'muted'
  | 'newer'
  | 'olderLesson'
  | 'other';

export interface Destination {
  /** The point on the slide around which the files are placed. */
  readonly at?: Point;
  /** The placeholder that the files replace. */
  readonly placeholder?: string;
}

/** All types that a board can show, for the file dialog. */
const everything = ['image/*', 'audio/*', ...videoTypes, 'application/pdf', '.pdf', '.rtf', 'text/plain', '.zenthra'];

/** How often `settle` looks whether all files have been read. */
const settleInterval = 50;

/** Imports files onto the board, and reports those that fail. */
export class IncomingFiles {
  readonly #sdk: WhiteboardSDK;
  /** Documents wait here, so that only one at a time asks for its pages. */
  #documents: Promise<unknown> = Promise.resolve();
  #count = 0;

  constructor(sdk: WhiteboardSDK) {
    this.#sdk = sdk;
  }

  /** Lets the teacher choose files from her computer. `types` are MIME types and extensions. */
  async choose(destination?: Destination, types: readonly string[] = everything): Promise<boolean> {
    return this.bring(await chooseFiles(types), destination);
  }

  /** Returns whether all files were imported. */
  async bring(files: readonly File[], { at, placeholder }: Destination = {}): Promise<boolean> {
    const areDocuments = await Promise.all(files.map(isDocument));
    const others = files.filter((_, index) => !areDocuments[index]);
    const documents = files.filter((_, index) => areDocuments[index]);
    const brought = [this.#bringOthers(others, { at, placeholder })];
    for (const file of documents) {
      const isFirst = others.length === 0 && file === documents[0];
      const choice = this.#documents.then(() =>
        this.watch([file], () => this.#choosePages(file, isFirst ? placeholder : undefined)),
      );
      this.#documents = choice;
      brought.push(choice);
    }
    return (await Promise.all(brought)).every(Boolean);
  }

  /**
   * Chooses how the pages are placed. Pages with slides of their own are locked, so that a swipe doesn't move them away
   * from what is written on them.
   */
  arrangePages(mode: DocumentImportMode): void {
    const { documentPreview } = this.#sdk;
    documentPreview.setImportMode(mode);
    const transformationLocked = documentPreview.importMode === DocumentImportMode.SeparateSlides;
    documentPreview.setImportLockOptions({ ...documentPreview.importLockOptions, transformationLocked });
  }

  /** Puts the chosen pages on the board and brings them into view. Rejects if the import fails. */
  async addPages(): Promise<void> {
    const { documentPreview, renderer, metadata } = this.#sdk;
    const isForPlaceholder = documentPreview.previewingForPlaceholder;
    await documentPreview.importPreviewedDocument();
    if (!isForPlaceholder) renderer.zoomToFit({ origin: { x: 0, y: 0 }, size: metadata.size });
  }

  /** Resolves once no file is being read, at the latest after `timeout`. Pages that are still to be chosen don't count. */
  async settle(timeout: number): Promise<void> {
    const end = performance.now() + timeout;
    const isReading = () => {
      const { incoming, documentPreview } = boardStore.getState();
      return incoming.length > 0 && (!documentPreview.hasPreview || documentPreview.isLoading);
    };
    while (isReading() && performance.now() < end) await pause(settleInterval);
  }

  report(reason: FileProblem, name = ''): void {
    boardStore.setState(({ fileProblems }) => ({ fileProblems: [...fileProblems, { name, reason }] }));
  }

  dismissProblems(): void {
    boardStore.setState({ fileProblems: [] });
  }

  async #bringOthers(files: readonly File[], { at, placeholder }: Destination): Promise<boolean> {
    const { import: importer, renderer } = this.#sdk;
    if (files.length === 0) return true;
    if (placeholder !== undefined) {
      return this.watch(files, () => importer.importFilesForPlaceholder(files, placeholder));
    }
    const places = placesInView(files.length, renderer.visibleModelRect(), at);
    const brought = files.map((file, index) => this.watch([file], () => importer.importFile(file, places?.[index])));
    return (await Promise.all(brought)).every(Boolean);
  }

  /** Resolves once the teacher has chosen the pages or closed the dialog. */
  async #choosePages(file: File, placeholder: string | undefined): Promise<void> {
    const { documentPreview } = this.#sdk;
    await documentPreview.startFilePreview(file, placeholder);
    this.arrangePages(documentPreview.importMode);
    if (documentPreview.totalNumberOfPages === 1) {
      try {
        await this.addPages();
      } finally {
        // Without a dialog there can't be another try, and the next document needs the preview.
        documentPreview.closeFilePreview();
      }
    }
    await new Promise<void>((resolve) => {
      const unsubscribe = boardStore.subscribe(check);
      function check() {
        if (boardStore.getState().documentPreview.hasPreview) return;
        unsubscribe();
        resolve();
      }
      check();
    });
  }

  /** Shows the files as being imported, and reports an error. Returns whether there was none. */
  async watch(files: readonly Pick<File, 'name' | 'size'>[], work: () => Promise<void>): Promise<boolean> {
    this.#count += 1;
    const id = this.#count;
    const names = files.map(({ name }) => name);
    boardStore.setState(({ incoming }) => ({ incoming: [...incoming, { id, names }] }));
    try {
      await work();
      return true;
    } catch (error) {
      if ((error as Partial<ImportError>).reason === 'cancelled') return false;
      console.warn('A file can’t come on the board:', error);
      const reason = reasonOf(error, names);
      for (const { name, size } of files) this.report(size === 0 ? 'empty' : reason, name);
      return false;
    } finally {
      boardStore.setState(({ incoming }) => ({ incoming: incoming.filter((each) => each.id !== id) }));
    }
  }
}

/** False for folders and missing files, which can't be read. Their import reports the reason. */
async function isDocument(file: File): Promise<boolean> {
  const start = await file
    .slice(0, 1024)
    .text()
    .catch(() => '');
  return start.includes('%PDF-');
}

/** Lessons of other programs. Their formats are unknown, so they can't be converted. */
const olderLesson = /\.(iwb|kdx|plexio|vzr)$/i;

function reasonOf(error: unknown, names: readonly string[]): FileProblem {
  if (names.some((name) => olderLesson.test(name))) return 'olderLesson';
  const { reason } = error as { reason?: FileProblem };
  // Project files report "other" if they aren't project files.
  return reason === 'other' ? 'unknown' : (reason ?? 'other');
}
