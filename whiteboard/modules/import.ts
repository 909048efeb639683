import type { Size } from '#common';
import {
  GraphicObjectKind,
  type GraphicObjectToInsert,
  type Import,
  ImportFit,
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

  /** For the facade only. */
  get internal() {
    return {
      initialize: ({ context }: ModuleOptions<ProjectContext, object>) => {
        this.#import = context.import;
      },
      destroy: () => {
        this.#import = undefined;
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
