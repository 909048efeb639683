import type { Point } from '#common';
import { EngineGestureState as State } from '../vocabulary.ts';
import type { EngineGestureEvent, EngineTapEvent } from './tool-input.ts';
import { EngineTool } from './tools.ts';

/** Id of the mouse while it points without a button held. */
const hovering = 'hover';

/** Shows a pointer under each finger or pen. After a click the mouse goes on pointing until the next one. */
export class PointerTool extends EngineTool {
  #isPointingWithHover = false;
  readonly #hands = new Set<string>();

  override willTurnOffOrSuspend(): void {
    super.willTurnOffOrSuspend();
    this.#isPointingWithHover = false;
    for (const hand of [...this.#hands]) this.#lift(hand);
  }

  isPointingWithHover(): boolean {
    return this.#isPointingWithHover;
  }

  pointAction({ state, location }: EngineGestureEvent, _isIndirect: boolean, hand: string): void {
    if (state.value === State.Began || state.value === State.Changed) this.#point(hand, location);
    else this.#lift(hand);
  }

  hoverAction({ state, location }: EngineGestureEvent): void {
    const isThere = state.value === State.Began || state.value === State.Changed;
    if (isThere && this.#isPointingWithHover) this.#point(hovering, location);
    else this.#lift(hovering);
  }

  tapAction({ state, location }: EngineTapEvent): void {
    if (state.value !== State.Ended) return;
    this.#isPointingWithHover = !this.#isPointingWithHover;
    if (this.#isPointingWithHover) this.#point(hovering, location);
    else this.#lift(hovering);
  }

  #point(hand: string, location: Point): void {
    const { pointers, toolSettings } = this.project;
    this.#hands.add(hand);
    pointers.point(hand, {
      ...this.toSlide(location),
      type: toolSettings.get('pointerType'),
      scale: toolSettings.get('pointerScaleFactor'),
    });
  }

  #lift(hand: string): void {
    if (this.#hands.delete(hand)) this.project.pointers.point(hand);
  }
}
