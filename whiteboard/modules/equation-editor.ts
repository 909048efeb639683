/** Types into the equation that is worked on. */
export class EquationEditorModule {
  /** For the facade only. */
  get internal() {
    return { initialize: () => {}, destroy: () => {}, notify: () => {} };
  }
}
