import type { Size } from '#common';
import { GraphicObjectKind, type GraphicObjectToInsert, ImportFit, PlaceholderType } from '#platform/engine';
import type { ProjectContext } from '../project-context.ts';

export interface InsertObjectOptions {
  type: GraphicObjectKind;
  fit?: ImportFit;
  placeholderType?: PlaceholderType;
  shouldActivate?: boolean;
  size?: Size;
}

/** Puts new objects on the slide. Without a project it does nothing. */
export class ImportModule {
  #context: ProjectContext | undefined;

  /** For the facade only. */
  get internal() {
    return {
      initialize: ({ context }: { context: ProjectContext }) => {
        this.#context = context;
      },
      destroy: () => {
        this.#context = undefined;
      },
      notify: () => {},
    };
  }

  insertGraphicObject(options: InsertObjectOptions): Promise<void> {
    return this.insertGraphicObjects([options]);
  }

  async insertGraphicObjects(options: readonly InsertObjectOptions[]): Promise<void> {
    await this.#context?.import.add(options.map((each) => this.createGraphicObjectFromOptions(each)));
  }

  insertTextBlock({ shouldActivate }: { shouldActivate?: boolean } = {}): Promise<void> {
    return this.insertGraphicObject({ type: GraphicObjectKind.Text, shouldActivate });
  }

  insertStickyNote({ shouldActivate }: { shouldActivate?: boolean } = {}): Promise<void> {
    return this.insertGraphicObject({ type: GraphicObjectKind.StickyNote, shouldActivate });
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
