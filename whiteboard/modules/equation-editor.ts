import {
  type EquationAction,
  type EquationEditor,
  type EquationStructure,
  WhiteboardObjectType,
} from '#platform/engine';
import type { ProjectContext } from '../project-context.ts';
import type { ModuleOptions } from './domain-module.ts';

/** Types into the equation that is edited. Does nothing if there is none. */
export class EquationEditorModule {
  #context: ProjectContext | undefined;

  /** For the facade only. */
  get internal() {
    return {
      initialize: ({ context }: Pick<ModuleOptions<ProjectContext, object>, 'context'>) => {
        this.#context = context;
      },
      destroy: () => {
        this.#context = undefined;
      },
      notify: () => {},
    };
  }

  get isEquationEditing(): boolean {
    return this.#context?.editor.activeObject?.type === WhiteboardObjectType.Equation;
  }

  getActiveEquationId(): string | undefined {
    return this.isEquationEditing ? this.#context?.editor.activeObject?.uniqueId : undefined;
  }

  /** Inserts a character as typed by a key, or any TeX. */
  insertSymbol(symbol: string): void {
    this.editActiveEquation((editor, id) => editor.insertSymbol(id, symbol));
  }

  insertStructure(value: EquationStructure): void {
    this.editActiveEquation((editor, id) => editor.insertStructure(id, { value }));
  }

  performAction(value: EquationAction): void {
    this.editActiveEquation((editor, id) => editor.performAction(id, { value }));
  }

  /** Returns the result of `edit`, or false if there is no equation to edit. */
  editEquation<Result>(id: string | undefined, edit: (editor: EquationEditor, id: string) => Result): Result | false {
    const editor = this.#context?.equationEditor;
    return editor && id !== undefined ? edit(editor, id) : false;
  }

  editActiveEquation<Result>(edit: (editor: EquationEditor, id: string) => Result): Result | false {
    return this.editEquation(this.getActiveEquationId(), edit);
  }
}
