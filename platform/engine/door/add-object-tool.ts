import { EditorMode, EngineGestureState } from '../vocabulary.ts';
import type { EngineGestureEvent, EngineTapEvent } from './tool-input.ts';
import { EngineTool } from './tools.ts';

/** Puts a new object where the user taps. */
export class AddObjectTool extends EngineTool {
  addObjectTapAction({ state, location, isPrimary }: EngineTapEvent): void {
    const { project } = this;
    if (state.value !== EngineGestureState.Ended || !isPrimary || project.mode !== EditorMode.AddText) return;
    project.texts?.tap(this.toSlide(location));
  }

  addObjectDragAction(_event: EngineGestureEvent): void {}

  hoverAction(_event: EngineGestureEvent): void {}
}
