import type { Size } from '#common';
import type { Project } from '../project.ts';
import { partUnder } from '../render/view.ts';
import { EditorMode, GraphicObjectKind, type ImportFit, type PlaceholderType } from '../vocabulary.ts';
import type { Editor } from './editor.ts';
import { type Enumeration, Handle } from './handle.ts';

/** An object that a page wants on the slide. Whatever is absent the engine chooses. */
export interface GraphicObjectToInsert {
  type: Enumeration<GraphicObjectKind>;
  fit: Enumeration<ImportFit>;
  placeholderType: PlaceholderType;
  /** Whether the user goes on inside it. */
  shouldActivate: boolean;
  size: Size | undefined;
}

/** Puts new objects in the middle of what is seen of the slide. */
export class Import extends Handle {
  readonly #project: Project;
  readonly #editor: Editor;

  constructor(project: Project, editor: Editor) {
    super();
    this.#project = project;
    this.#editor = editor;
  }

  /** Fails at the first object that this board can't have. */
  async add(objects: readonly GraphicObjectToInsert[]): Promise<void> {
    // What was put on the board is selected, and whoever holds a pen can't select.
    this.#editor.mode = { value: EditorMode.Select };
    for (const { type, shouldActivate } of objects) {
      const { texts } = this.#project;
      if (texts && type.value === GraphicObjectKind.Text) texts.add(this.#middle, shouldActivate);
      else if (texts && type.value === GraphicObjectKind.StickyNote) texts.addStickyNote(this.#middle, shouldActivate);
      else throw new Error(`This board can't have objects of kind ${type.value}`);
    }
  }

  get #middle() {
    const { size, view } = this.#project.board;
    const { left, top, right, bottom } = partUnder(
      { left: 0, top: 0, right: size.width, bottom: size.height },
      view,
      1,
    );
    return { x: (left + right) / 2, y: (top + bottom) / 2 };
  }
}
