import type { Point, Size } from '#common';
import {
  type Engine,
  type FileToImport,
  GraphicObjectKind,
  type GraphicObjectToInsert,
  type Import,
  ImportFit,
  type ImportLockOptions,
  PlaceholderType,
} from '#platform/engine';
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

type Insertion = Pick<InsertObjectOptions, 'shouldActivate'>;

const usual = { width: 300, height: 200 };
const page = { width: 400, height: 300 };
const sound = { width: 400, height: 80 };

/** By what they accept; all others are as large as a photo. */
const placeholderSizes: Readonly<Record<number, Size>> = {
  [PlaceholderType.Browser]: page,
  [PlaceholderType.Document]: page,
  [PlaceholderType.Clipart]: { width: 300, height: 300 },
  [PlaceholderType.NewAudio]: sound,
  [PlaceholderType.Audio]: sound,
};

/** Puts things on the board that no hand draws. Without a project it does nothing. */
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

  insertPlaceholder({
    placeholderType,
    size,
  }: Pick<InsertObjectOptions, 'placeholderType' | 'size'> = {}): Promise<void> {
    return this.insertGraphicObject({
      type: GraphicObjectKind.Placeholder,
      placeholderType,
      size: size ?? placeholderSizes[placeholderType ?? PlaceholderType.Photos] ?? usual,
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

  /** Without a dot. The empty text when no project is open. */
  get fileExtensionForCustomClipboardType(): string {
    return this.#import?.fileExtensionForCustomClipboardType ?? '';
  }

  async importFile(file: File, options: ImportOptions = {}): Promise<void> {
    const [engine, files] = [this.#import, this.#files];
    if (!engine || !files) return;
    const record = this.createFileToImportFromOptions(file, options);
    files.writeFile(record.filePath, new Uint8Array(await file.arrayBuffer()));
    try {
      await engine.import([record]);
    } finally {
      files.unlink(record.filePath);
    }
  }

  /** All at once. Rejects at the first that fails; the others go on. */
  async importFiles(files: readonly File[], options?: ImportOptions): Promise<void> {
    await Promise.all(files.map((file) => this.importFile(file, options)));
  }

  createFileToImportFromOptions(
    file: File,
    { forNewSlide = false, fit = ImportFit.None, ...options }: ImportOptions = {},
  ): FileToImport {
    const { name } = file;
    const filePath = this.uniqueFilepathForWASM(file);
    return { ...options, filePath, fileName: name, originalFileName: name, forNewSlide, fit: { value: fit } };
  }

  /** Two files of one name never share a path, and none leaves its folder. */
  uniqueFilepathForWASM({ name }: File): string {
    return `${crypto.randomUUID()}-${name.replace(/[\\/]/g, '_')}`;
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
