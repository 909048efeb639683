import type { Point } from '#common';
import type { Box } from '../boxes.ts';
import { cutOut, cutThrough } from '../editing/cutting.ts';
import type { LivePainter } from '../render/live.ts';
import type { View } from '../render/view.ts';
import { boxAround } from '../transform.ts';
import { CutOutMode, EngineGestureState as State, WhiteboardTool } from '../vocabulary.ts';
import type { EngineGestureEvent } from './tool-input.ts';
import { EngineTool } from './tools.ts';

/** Cuts objects on the board: along a frame, around a drawn line, or straight through. */
export class CutOutTool extends EngineTool {
  #line: CutLine | undefined;

  override willTurnOffOrSuspend(): void {
    super.willTurnOffOrSuspend();
    this.#drop();
  }

  cutOutAction({ state, location, translation }: EngineGestureEvent): void {
    const { board, toolSettings } = this.project;
    const place = this.toSlide(location);
    if (state.value === State.Began) {
      if (this.project.isTaken({ x: location.x - translation.x, y: location.y - translation.y })) return;
      this.#line = new CutLine(place, toolSettings.get('cutOutMode'));
      board.live.show(this.#line);
    } else if (state.value === State.Changed && this.#line) {
      this.#line.add(place);
      board.live.show(this.#line);
    } else if (state.value === State.Ended) this.#cut();
    else this.#drop();
  }

  #cut(): void {
    const line = this.#drop();
    if (!line) return;
    const { project } = this;
    const pieces = line.mode === CutOutMode.Knife ? cutThrough(project, line.points) : cutOut(project, line.points);
    if (pieces.length === 0) return;
    // Select the pieces, since the user will move them next.
    project.switchTool(WhiteboardTool.Hand);
    project.selection.select(pieces);
  }

  #drop(): CutLine | undefined {
    const line = this.#line;
    this.#line = undefined;
    if (line) this.project.board.live.hide(line);
    return line;
  }
}

/** Preview of the cut. */
class CutLine implements LivePainter {
  readonly mode: CutOutMode;
  readonly #start: Point;
  #points: Point[];

  constructor(start: Point, mode: CutOutMode) {
    this.mode = mode;
    this.#start = start;
    this.#points = [start];
  }

  add(place: Point): void {
    if (this.mode === CutOutMode.Rect) {
      const { x, y } = this.#start;
      this.#points = [this.#start, { x: place.x, y }, place, { x, y: place.y }];
    } else this.#points.push(place);
  }

  get points(): readonly Point[] {
    return this.#points;
  }

  boxOf({ zoom }: View): Box {
    const { left, top, right, bottom } = boxAround(this.#points);
    const reach = 3 / zoom;
    return { left: left - reach, top: top - reach, right: right + reach, bottom: bottom + reach };
  }

  draw(context: CanvasRenderingContext2D, _surface: unknown, { zoom }: View): void {
    context.beginPath();
    for (const { x, y } of this.#points) context.lineTo(x, y);
    if (this.mode !== CutOutMode.Knife) context.closePath();
    context.lineJoin = 'round';
    // Visible on light and on dark backgrounds.
    for (const [color, width, dash] of [
      ['#ffffff', 3, []],
      ['#7d3f98', 2, [6, 5]],
    ] as const) {
      context.strokeStyle = color;
      context.lineWidth = width / zoom;
      context.setLineDash(dash.map((length) => length / zoom));
      context.stroke();
    }
    context.setLineDash([]);
  }
}
