import type { EquationEditor } from '../equations/equation-editor.ts';
import { EditorMode, EngineGestureState, type EquationAction, WhiteboardTool } from '../vocabulary.ts';
import type { Enumeration } from './handle.ts';
import type { EngineGestureEvent, EngineTapEvent } from './tool-input.ts';
import { EngineTool } from './tools.ts';

/** Edits the equation in focus. Without one its calls do nothing. */
export class EquationEditorTool extends EngineTool {
  #isSelecting = false;
  #isZooming = false;

  override didTurnOnOrResume(): void {
    this.#equations?.setFocus(this);
  }

  override willTurnOffOrSuspend(): void {
    this.#equations?.setFocus(undefined);
  }

  isFocused(): boolean {
    return false;
  }

  /** For scripts to override: they listen to the keys as long as an equation has the focus. */
  setFocused(_isFocused: boolean): void {}

  didFocus(): void {}

  didUnfocus(): void {}

  /** Ends editing, and leaves the equation selected as a whole. */
  unfocus(): void {
    if (this.project.mode !== EditorMode.Select) this.project.switchTool(WhiteboardTool.Hand);
    this.project.selection.activate(undefined);
  }

  tapAction({ state, location, isPrimary }: EngineTapEvent): void {
    const session = this.#equations?.session;
    if (state.value === EngineGestureState.Ended && isPrimary && session?.hits(location))
      session.point(location, false);
  }

  /** A drag that starts in the equation selects a part of it. */
  dragAction({ state, location, translation }: EngineGestureEvent): void {
    const session = this.#equations?.session;
    if (!session) return;
    if (state.value === EngineGestureState.Began) {
      const from = { x: location.x - translation.x, y: location.y - translation.y };
      this.#isSelecting = session.hits(from);
      if (this.#isSelecting) session.point(from, false);
    }
    if (this.#isSelecting && state.value !== EngineGestureState.Cancelled) session.point(location, true);
  }

  /** In select mode the Select tool zooms, unless the fingers come down on the equation. */
  override zoomAction(event: EngineGestureEvent): void {
    const { state, location, numberOfTouches } = event;
    if (state.value === EngineGestureState.Began) {
      this.#isZooming = numberOfTouches > 0 && (this.#equations?.session?.hits(location) ?? false);
    }
    if (this.#isZooming || this.project.mode !== EditorMode.Select) super.zoomAction(event);
  }

  insertSymbol(symbol: string): void {
    const id = this.#equations?.session?.id;
    if (id !== undefined) this.#equations?.insertSymbol(id, symbol);
  }

  performAction(action: Enumeration<EquationAction>): void {
    const id = this.#equations?.session?.id;
    if (id !== undefined) this.#equations?.performAction(id, action);
  }

  /** The selected part of the equation, as TeX. */
  selectedTex(): string {
    const id = this.#equations?.session?.id;
    return id === undefined ? '' : this.#equations!.selectedTex(id);
  }

  get #equations(): EquationEditor | undefined {
    return this.project.equations;
  }
}
