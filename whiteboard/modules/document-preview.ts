import type { Size } from '#common';
import { DocumentImportMode, type ImportLockOptions, type PdfPageMetadata, type PdfPreview } from '#platform/engine';
import { blobToDataUrl } from '../blob-to-data-url.ts';
import type { WhiteboardSDK } from '../whiteboard-sdk.ts';
import { initialStateOf, moduleOf } from './domain-module.ts';
import { kept, type StateOf } from './fields.ts';
import type { StateListener } from './module-store.ts';
import { formatPageRange, isValidPageRange, parsePageRange } from './page-range.ts';

export interface PagePreview {
  /** From 0. */
  readonly pageIndex: number;
  readonly pageNumber: number;
  readonly isSelected: boolean;
  readonly isLoading: boolean;
  /** A data URL. Undefined until it is loaded, or if there is none. */
  readonly thumbnailBase64?: string;
  readonly metadata?: PdfPageMetadata;
}

export interface DocumentPreviewOptions {
  maxPreviewPagesDisplayed?: number;
  maxThumbnailSize?: Size;
}

const noLocks: ImportLockOptions = Object.freeze({
  transformationLocked: false,
  xTranslationLocked: false,
  yTranslationLocked: false,
  rotationLocked: false,
  scaleLocked: false,
  rotationSnappingEnabled: false,
});
const noPages: readonly PagePreview[] = Object.freeze([]);
const noNumbers: readonly number[] = Object.freeze([]);

const fields = {
  isLoading: kept(false),
  hasPreview: kept(false),
  previewedFilename: kept(''),
  previewingForPlaceholder: kept(false),
  canShowNextPage: kept(false),
  canShowPreviousPage: kept(false),
  canImportPreview: kept(false),
  visiblePageIndex: kept(0),
  totalNumberOfPages: kept(0),
  selectedPageIndexes: kept(noNumbers),
  selectedPageNumbers: kept(noNumbers),
  selectedPageNumberString: kept(''),
  importMode: kept<DocumentImportMode>(DocumentImportMode.SeparateSlides),
  importLockOptions: kept(noLocks),
  allPages: kept(noPages),
  visiblePages: kept(noPages),
  selectedPages: kept(noPages),
};

export type DocumentPreviewState = StateOf<typeof fields>;
export const defaultDocumentPreviewState: Readonly<DocumentPreviewState> = initialStateOf(fields);

/** The previewed document, and the placeholder that its pages go into. */
interface Previewed {
  readonly file: File;
  readonly placeholder: string | undefined;
  preview?: PdfPreview;
}

const DocumentPreviewFields = moduleOf<undefined, typeof fields>(fields, {});

/** Shows the pages of a document before they are put on the board, and lets the user choose among them. */
export class DocumentPreviewModule extends DocumentPreviewFields {
  readonly #sdk: WhiteboardSDK;
  #previewed: Previewed | undefined;
  #windowSize = 4;
  #thumbnailSize: Size = { width: 500, height: 500 };

  constructor(sdk: WhiteboardSDK) {
    super();
    this.#sdk = sdk;
  }

  /** The preview belongs to the facade, not to a project. */
  override get internal() {
    return {
      ...super.internal,
      initialize: ({
        onChange,
        maxPreviewPagesDisplayed = 4,
        maxThumbnailSize = { width: 500, height: 500 },
      }: DocumentPreviewOptions & { onChange?: StateListener<DocumentPreviewState> }) => {
        this.closeFilePreview();
        this.#windowSize = maxPreviewPagesDisplayed;
        this.#thumbnailSize = maxThumbnailSize;
        this.begin(undefined, onChange);
      },
      destroy: () => {
        this.closeFilePreview();
        this.destroy();
      },
    };
  }

  /**
   * Rejects with an `ImportError` if the document can't be opened. The pages go into the placeholder, if one is given.
   */
  async startFilePreview(file: File, placeholder?: string): Promise<void> {
    if (this.#previewed) throw new Error('Document preview already loaded. Close current before loading another.');
    const previewed: Previewed = { file, placeholder };
    this.#previewed = previewed;
    this.store?.setState({ isLoading: true, hasPreview: false });
    try {
      const preview = await this.#sdk.internal.wasmInstance?.makePdfPreview(file);
      if (!preview) throw new Error('Cannot preview documents before loading SDK. Call initialize() first');
      // The preview may have been closed meanwhile.
      if (this.#previewed === previewed) this.#open(previewed, preview);
      else preview.delete();
    } catch (error) {
      if (this.#previewed === previewed) this.closeFilePreview();
      throw error;
    }
  }

  closeFilePreview(): void {
    const preview = this.#previewed?.preview;
    this.#previewed = undefined;
    preview?.delete();
    this.store?.reset({ ...defaultDocumentPreviewState });
  }

  togglePageSelected(pageIndex: number): void {
    this.#select((page) => (page.pageIndex === pageIndex ? !page.isSelected : page.isSelected));
  }

  selectAllPages(): void {
    this.#select(() => true);
  }

  deselectAllPages(): void {
    this.#select(() => false);
  }

  setVisiblePage(pageIndex: number): void {
    this.#show(pageIndex);
  }

  showNextVisiblePage(step = 1): void {
    this.#show(this.visiblePageIndex + step);
  }

  showPreviousVisiblePage(step = 1): void {
    this.#show(this.visiblePageIndex - step);
  }

  isPageRangeStringValid(text: string): boolean {
    return isValidPageRange(text);
  }

  /** Selects exactly the pages in a text such as "1-3, 5". Returns whether the text is valid. */
  setPageRangeString(text: string): boolean {
    if (!isValidPageRange(text)) return false;
    const numbers = new Set(parsePageRange(text, this.totalNumberOfPages));
    this.#select((page) => numbers.has(page.pageNumber));
    return true;
  }

  /** Separate slides are impossible for a placeholder, because its pages stay on its slide. */
  setImportMode(mode: DocumentImportMode): void {
    const isImpossible = mode === DocumentImportMode.SeparateSlides && this.#previewed?.placeholder !== undefined;
    if (isImpossible) console.warn('Cannot use SeparateSlides mode when importing into a placeholder');
    this.store?.setState({ importMode: isImpossible ? DocumentImportMode.Grid : mode });
  }

  setImportLockOptions(options: ImportLockOptions): void {
    this.store?.setState({ importLockOptions: options });
  }

  toggleImportLockOption(name: keyof ImportLockOptions): void {
    const options = this.importLockOptions;
    this.setImportLockOptions({ ...options, [name]: !options[name] });
  }

  /**
   * Puts the selected pages on the board and closes the preview. If that fails, the preview stays open for another try.
   */
  async importPreviewedDocument(): Promise<void> {
    const previewed = this.#previewed;
    if (!previewed?.preview || !this.canImportPreview || this.isLoading) return;
    const { file, placeholder } = previewed;
    const options = {
      lockOptions: this.importLockOptions,
      pageNumbers: this.selectedPageIndexes,
      mode: this.importMode,
    };
    this.store?.setState({ isLoading: true });
    try {
      if (placeholder === undefined) await this.#sdk.import.importDocument(file, options);
      else await this.#sdk.import.importDocumentForPlaceholder(file, placeholder, options);
    } catch (error) {
      if (this.#previewed === previewed) this.store?.setState({ isLoading: false });
      throw error;
    }
    if (this.#previewed === previewed) this.closeFilePreview();
  }

  async getPageThumbnail(pageIndex: number, size: Size): Promise<Blob | undefined> {
    return this.#previewed?.preview?.getPageThumbnail(pageIndex, size);
  }

  async getPageMetadata(pageIndex: number): Promise<PdfPageMetadata | undefined> {
    return this.#previewed?.preview?.getPageMetadata(pageIndex);
  }

  getNumberOfPages(): number {
    return this.#previewed?.preview?.getNumberOfPages() ?? 0;
  }

  #open(previewed: Previewed, preview: PdfPreview): void {
    previewed.preview = preview;
    const { file, placeholder } = previewed;
    const isForPlaceholder = placeholder !== undefined;
    const pages = Array.from({ length: preview.getNumberOfPages() }, (_, pageIndex) => {
      return { pageIndex, pageNumber: pageIndex + 1, isSelected: true, isLoading: false };
    });
    const rotationSnappingEnabled = this.#sdk.settings.addSnapRotationToNewDocuments;
    this.store?.setState({
      isLoading: false,
      hasPreview: true,
      totalNumberOfPages: pages.length,
      previewedFilename: file.name,
      previewingForPlaceholder: isForPlaceholder,
      importMode: isForPlaceholder ? DocumentImportMode.Grid : DocumentImportMode.SeparateSlides,
      importLockOptions: { ...this.importLockOptions, rotationSnappingEnabled },
      ...selectionOf(pages),
      ...this.#windowAt(0, pages),
    });
    this.#loadVisible();
  }

  #select(isSelected: (page: PagePreview) => boolean): void {
    const pages = this.allPages.map((page) => {
      const is = isSelected(page);
      return is === page.isSelected ? page : { ...page, isSelected: is };
    });
    this.#setPages(pages);
  }

  #setPages(pages: readonly PagePreview[]): void {
    this.store?.setState({ ...selectionOf(pages), ...this.#windowAt(this.visiblePageIndex, pages) });
  }

  #show(pageIndex: number): void {
    this.store?.setState(this.#windowAt(pageIndex, this.allPages));
    this.#loadVisible();
  }

  #windowAt(pageIndex: number, pages: readonly PagePreview[]): Partial<DocumentPreviewState> {
    const last = Math.max(0, pages.length - this.#windowSize);
    const first = Math.min(Math.max(0, pageIndex), last);
    return {
      visiblePageIndex: first,
      visiblePages: pages.slice(first, first + this.#windowSize),
      canShowNextPage: first < last,
      canShowPreviousPage: first > 0,
    };
  }

  /** The engine draws the last requested page first, so the top one is requested last. */
  #loadVisible(): void {
    for (const { pageIndex } of this.visiblePages.toReversed()) void this.#loadPageDetails(pageIndex);
  }

  /** Loads each page once. Pages of a closed preview are ignored. */
  async #loadPageDetails(pageIndex: number): Promise<void> {
    const preview = this.#previewed?.preview;
    const page = this.allPages[pageIndex];
    if (!preview || !page || page.metadata || page.isLoading) return;
    this.#setPage(pageIndex, { isLoading: true });
    const isOpen = () => this.#previewed?.preview === preview;
    const failed = (error: unknown) => {
      if (isOpen()) console.warn(`Page ${page.pageNumber} can’t be shown:`, error);
      return undefined;
    };
    const thumbnail = await preview.getPageThumbnail(pageIndex, this.#thumbnailSize).catch(failed);
    const thumbnailBase64 = await blobToDataUrl(thumbnail);
    const metadata = await preview.getPageMetadata(pageIndex).catch(failed);
    if (isOpen()) this.#setPage(pageIndex, { isLoading: false, thumbnailBase64, metadata });
  }

  #setPage(pageIndex: number, values: Partial<PagePreview>): void {
    this.#setPages(this.allPages.map((page) => (page.pageIndex === pageIndex ? { ...page, ...values } : page)));
  }
}

function selectionOf(allPages: readonly PagePreview[]): Partial<DocumentPreviewState> {
  const selectedPages = allPages.filter(({ isSelected }) => isSelected);
  const selectedPageNumbers = selectedPages.map(({ pageNumber }) => pageNumber);
  return {
    allPages,
    selectedPages,
    selectedPageIndexes: selectedPages.map(({ pageIndex }) => pageIndex),
    selectedPageNumbers,
    selectedPageNumberString: formatPageRange(selectedPageNumbers),
    canImportPreview: selectedPages.length > 0,
  };
}
