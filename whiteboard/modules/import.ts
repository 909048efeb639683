import type { Point, Size } from '#common';
import {
  DocumentImportMode,
  type Engine,
  type FileToImport,
  GraphicObjectKind,
  type GraphicObjectToInsert,
  type Import,
  ImportError,
  ImportFit,
  type ImportLockOptions,
  maxFileSize,
  PlaceholderType,
} from '#platform/engine';
import { ClipboardType } from '../clipboard-items.ts';
import { convertLegacyLessonIfNeeded } from '../older-lessons.ts';
import type { ProjectContext } from '../project-context.ts';
import type { ModuleOptions } from './domain-module.ts';

export interface InsertObjectOptions {
  type: GraphicObjectKind;
  fit?: ImportFit;
  placeholderType?: PlaceholderType;
  shouldActivate?: boolean;
  size?: Size;
}

export interface ImportOptions {
  forNewSlide?: boolean;
  fit?: ImportFit;
  lockOptions?: ImportLockOptions;
  modelCenter?: Point;
  maxSize?: Size;
  isConvertedFromGif?: boolean;
  isLoopPlaying?: boolean;
}

/** Options that only documents have. Pages count from 0. */
export interface DocumentImportOptions extends ImportOptions {
  mode?: DocumentImportMode;
  pageNumbers?: readonly number[];
  didAddToCurrentScene?: boolean;
}

type Insertion = Pick<InsertObjectOptions, 'shouldActivate'>;

const defaultSize = { width: 300, height: 200 };
const page = { width: 400, height: 300 };
const sound = { width: 400, height: 80 };

/** The sizes of placeholders by the type that they accept. All others are as large as a photo. */
const placeholderSizes: Readonly<Record<number, Size>> = {
  [PlaceholderType.Browser]: page,
  [PlaceholderType.Document]: page,
  [PlaceholderType.Clipart]: { width: 300, height: 300 },
  [PlaceholderType.NewAudio]: sound,
  [PlaceholderType.Audio]: sound,
};

/** Extensions of whole boards, from this program and older ones. */
const projectEndings = ['zenthra', 'iwb', 'vzr', 'plexio'];

/** Puts objects and files on the board. Does nothing without a project. */
export class ImportModule {
  #import: Import | undefined;
  #files: Engine['FS'] | undefined;

  /** For the facade only. */
  get internal() {
    return {
      initialize: ({ context, engine }: ModuleOptions<ProjectContext, object>) => {
        this.#import = context.import;
        this.#files = engine.FS;
      },
      destroy: () => {
        this.#import = undefined;
        this.#files = undefined;
      },
      notify: () => {},
    };
  }

  insertGraphicObject(options: InsertObjectOptions): Promise<void> {
    return this.insertGraphicObjects([options]);
  }

  async insertGraphicObjects(options: readonly InsertObjectOptions[]): Promise<void> {
    await this.#import?.add(options.map((each) => this.createGraphicObjectFromOptions(each)));
  }

  async insertGraphicObjectsForPlaceholder(
    options: readonly InsertObjectOptions[],
    placeholder: string,
  ): Promise<void> {
    const objects = options.map((each) => this.createGraphicObjectFromOptions(each));
    await this.#import?.addAndReplacePlaceholder(objects, placeholder);
  }

  /** Inserts a video that is recorded from the camera, in the camera's resolution. */
  async insertVideo(options?: Insertion): Promise<void> {
    const size = await this.getCameraResolution();
    await this.insertGraphicObject({ ...options, type: GraphicObjectKind.VideoFromCamera, size });
  }

  /** Rejects with the browser's error if there is no camera, or the user doesn't allow it. */
  async getCameraResolution(): Promise<Size | undefined> {
    const stream = await navigator.mediaDevices.getUserMedia({ video: true, audio: false });
    const { width, height } = stream.getVideoTracks()[0]?.getSettings() ?? {};
    for (const track of stream.getTracks()) track.stop();
    return width && height ? { width, height } : undefined;
  }

  insertPlaceholder({
    placeholderType,
    size,
  }: Pick<InsertObjectOptions, 'placeholderType' | 'size'> = {}): Promise<void> {
    return this.insertGraphicObject({
      type: GraphicObjectKind.Placeholder,
      placeholderType,
      size: size ?? placeholderSizes[placeholderType ?? PlaceholderType.Photos] ?? defaultSize,
    });
  }

  insertTextBlock(options?: Insertion): Promise<void> {
    return this.insertGraphicObject({ ...options, type: GraphicObjectKind.Text });
  }

  insertStickyNote(options?: Insertion): Promise<void> {
    return this.insertGraphicObject({ ...options, type: GraphicObjectKind.StickyNote });
  }

  insertEquation(options?: Insertion): Promise<void> {
    return this.insertGraphicObject({ ...options, type: GraphicObjectKind.Equation });
  }

  insertRuler(...args: Parameters<Import['insertRuler']>): string | undefined {
    return this.#import?.insertRuler(...args);
  }

  insertSetSquare(...args: Parameters<Import['insertSetSquare']>): string | undefined {
    return this.#import?.insertSetSquare(...args);
  }

  insertHalfProtractor(...args: Parameters<Import['insertHalfProtractor']>): string | undefined {
    return this.#import?.insertHalfProtractor(...args);
  }

  insertFullProtractor(...args: Parameters<Import['insertFullProtractor']>): string | undefined {
    return this.#import?.insertFullProtractor(...args);
  }

  insertCompass(...args: Parameters<Import['insertCompass']>): string | undefined {
    return this.#import?.insertCompass(...args);
  }

  /** Without a dot. Empty if no project is open. */
  get fileExtensionForCustomClipboardType(): string {
    return this.#import?.fileExtensionForCustomClipboardType ?? '';
  }

  /** Adds the slides of a board to the open one. For any other file, the engine finds out the type. */
  async importFile(file: File, options?: ImportOptions): Promise<void> {
    const engine = this.#import;
    if (!engine) return;
    if (projectEndings.some((ending) => file.name.toLowerCase().endsWith(ending))) {
      await engine.importProject(await convertLegacyLessonIfNeeded(file));
    } else {
      await this.#bring([file], [this.createFileToImportFromOptions(file, options)], (records) =>
        engine.import(records),
      );
    }
  }

  /** Imports all files at once. Rejects at the first failure, but the others go on. */
  async importFiles(files: readonly File[], options?: ImportOptions): Promise<void> {
    await Promise.all(files.map((file) => this.importFile(file, options)));
  }

  /** Imports all files or none. */
  async importFilesForPlaceholder(files: readonly File[], placeholder: string, options?: ImportOptions): Promise<void> {
    const engine = this.#import;
    if (!engine) return;
    const records = files.map((file) => this.createFileToImportFromOptions(file, options));
    await this.#bring(files, records, () => engine.importAndReplacePlaceholder(records, placeholder));
  }

  async importDocument(file: File, options?: DocumentImportOptions): Promise<void> {
    const engine = this.#import;
    if (!engine) return;
    const record = documentRecord(this.createFileToImportFromOptions(file, options), options);
    await this.#bring([file], [record], (records) => engine.import(records));
  }

  /** Puts the pages into the placeholder, so they all stay on its slide. */
  async importDocumentForPlaceholder(file: File, placeholder: string, options?: DocumentImportOptions): Promise<void> {
    const engine = this.#import;
    if (!engine) return;
    const mode = options?.mode || DocumentImportMode.Grid;
    const record = documentRecord(this.createFileToImportFromOptions(file, options), { ...options, mode });
    await this.#bring([file], [record], (records) => engine.importAndReplacePlaceholder(records, placeholder));
  }

  /** Pastes objects that were copied from a board. They always go onto the slide in view, whatever the options say. */
  async importCustomClipboardData(bytes: Uint8Array<ArrayBuffer>, options?: ImportOptions): Promise<void> {
    const name = `${crypto.randomUUID()}.${this.fileExtensionForCustomClipboardType}`;
    await this.importFile(new File([bytes], name, { type: ClipboardType.Selection }), {
      ...options,
      forNewSlide: false,
    });
  }

  createFileToImportFromOptions(
    file: File,
    {
      forNewSlide = false,
      fit = ImportFit.None,
      lockOptions,
      modelCenter,
      maxSize,
      isConvertedFromGif,
      isLoopPlaying,
    }: ImportOptions = {},
  ): FileToImport {
    return {
      filePath: this.uniqueFilepathForWASM(file),
      fileName: file.name,
      originalFileName: file.name,
      forNewSlide,
      fit: { value: fit },
      lockOptions,
      modelCenter,
      maxSize,
      isConvertedFromGif,
      isLoopPlaying,
    };
  }

  /** Gives files of the same name different paths, and keeps them inside the folder. */
  uniqueFilepathForWASM({ name }: File): string {
    return `${crypto.randomUUID()}-${name.replace(/[\\/]/g, '_')}`;
  }

  /** Deletes the incomplete file if writing fails. */
  async writeFileToWASM(file: File, path: string, files = this.#files): Promise<void> {
    const bytes = new Uint8Array(await file.arrayBuffer());
    try {
      files?.writeFile(path, bytes);
    } catch (error) {
      files?.unlink(path);
      throw error;
    }
  }

  unlinkFileFromWASM(path: string, files = this.#files): void {
    files?.unlink(path);
  }

  /** Lends files to the engine while it works on them. This also holds if the project is closed meanwhile. */
  async #bring(
    files: readonly File[],
    records: readonly FileToImport[],
    work: (records: readonly FileToImport[]) => Promise<void>,
  ): Promise<void> {
    // Reading the file would use up the memory that the page needs.
    if (files.some(({ size }) => size > maxFileSize)) throw new ImportError('tooLarge');
    const fileSystem = this.#files;
    const writing = files.map((file, at) => this.writeFileToWASM(file, records[at]!.filePath, fileSystem));
    try {
      await Promise.all(writing);
      await work(records);
    } finally {
      // If one write fails, the others still finish, and their files must be deleted too.
      await Promise.allSettled(writing);
      for (const { filePath } of records) this.unlinkFileFromWASM(filePath, fileSystem);
    }
  }

  createGraphicObjectFromOptions({
    type,
    fit = ImportFit.None,
    placeholderType = PlaceholderType.Photos,
    shouldActivate = false,
    size,
  }: InsertObjectOptions): GraphicObjectToInsert {
    return { type: { value: type }, fit: { value: fit }, placeholderType, shouldActivate, size };
  }
}

function documentRecord(
  record: FileToImport,
  { mode = DocumentImportMode.SeparateSlides, pageNumbers, didAddToCurrentScene = false }: DocumentImportOptions = {},
): FileToImport {
  return { ...record, mode: { value: mode }, pageNumbers, didAddToCurrentScene };
}
