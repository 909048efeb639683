import type { Point } from '#common';
import type { Box } from '../boxes.ts';
import type { CameraFrame, SlideRecord } from '../records/index.ts';
import type { LivePainter } from '../render/live.ts';
import { toCanvas, type View } from '../render/view.ts';
import { EngineGestureState as State } from '../vocabulary.ts';
import { type Enumeration, enumeration } from './handle.ts';
import type { EngineGestureEvent, EngineTapEvent } from './tool-input.ts';
import { EngineTool } from './tools.ts';

/** Parts of the frame that the pointer can hit. */
const Hit = { Reset: 0, Edge: 1, TopLeft: 2, TopRight: 3, BottomLeft: 4, BottomRight: 5 } as const;

/** Hit distance, width of the button, and minimum width of the frame (style pixels). */
const reach = 16;
const button = 44;
const minFrame = 80;

/** Moves and resizes the frame that a recording of the slide shows. It keeps the aspect ratio of the slide. */
export class CameraTool extends EngineTool implements LivePainter {
  #frame: CameraFrame | undefined;

  override turnedOn(): void {
    this.project.board.live.show(this);
    this.configureFullCameraMode();
  }

  override willTurnOffOrSuspend(): void {
    super.willTurnOffOrSuspend();
    this.#keep();
    this.cleanupFullCameraMode();
    this.project.board.live.hide(this);
  }

  /** For scripts to override: from here on every gesture on the board moves the frame. */
  configureFullCameraMode(): void {}

  cleanupFullCameraMode(): void {}

  hitTest(point: Point): Enumeration | undefined {
    const { left, top, right, bottom } = this.#boxOnCanvas();
    const isAt = (x: number, y: number) => Math.hypot(point.x - x, point.y - y) <= reach;
    const corners = [
      [left, top, Hit.TopLeft],
      [right, top, Hit.TopRight],
      [left, bottom, Hit.BottomLeft],
      [right, bottom, Hit.BottomRight],
    ] as const;
    const corner = corners.find(([x, y]) => isAt(x, y));
    if (corner) return enumeration(corner[2]);
    const isOnButton = Math.abs(point.x - (left + right) / 2) < button / 2 && Math.abs(point.y - top) < button / 2;
    if (isOnButton) return enumeration(Hit.Reset);
    const isAround = (by: number) =>
      point.x > left - by && point.x < right + by && point.y > top - by && point.y < bottom + by;
    return isAround(reach) && !isAround(-reach) ? enumeration(Hit.Edge) : undefined;
  }

  transformAction({ state, translation, scale, location }: EngineGestureEvent, { value }: Enumeration): void {
    if (state.value !== State.Began && state.value !== State.Changed) {
      this.#keep();
      return;
    }
    const { zoom } = this.project.board.view;
    const by = { x: translation.x / zoom, y: translation.y / zoom };
    const frame = this.frame;
    const isCorner = value >= Hit.TopLeft && value <= Hit.BottomRight;
    this.#frame = isCorner ? this.#stretched(frame, value, by) : this.#moved(frame, by, scale, this.toSlide(location));
    this.project.board.live.show(this);
  }

  /** The button in the frame's upper edge resets it to the whole slide. */
  tapAction({ state }: EngineTapEvent, { value }: Enumeration): void {
    const { slides, document } = this.project;
    if (state.value !== State.Ended || value !== Hit.Reset) return;
    if (!(document.record(slides.currentId) as SlideRecord | undefined)?.camera) return;
    this.project.run([{ type: 'set', id: slides.currentId, field: 'camera' }]);
    this.project.board.live.show(this);
  }

  get frame(): CameraFrame {
    const { slides, document, record } = this.project;
    const slide = document.record(slides.currentId) as SlideRecord | undefined;
    return this.#frame ?? slide?.camera ?? { x: 0, y: 0, ...record.size };
  }

  boxOf({ zoom }: View): Box {
    const { board } = this.project;
    const corner = this.toSlide({ x: 0, y: 0 });
    return {
      left: corner.x,
      top: corner.y,
      right: corner.x + board.size.width / zoom,
      bottom: corner.y + board.size.height / zoom,
    };
  }

  draw(context: CanvasRenderingContext2D, _surface: unknown, view: View): void {
    const { x, y, width, height } = this.frame;
    const { zoom } = view;
    const all = this.boxOf(view);
    context.fillStyle = 'rgb(40 32 54 / 0.45)';
    context.beginPath();
    context.rect(all.left, all.top, all.right - all.left, all.bottom - all.top);
    context.rect(x, y, width, height);
    context.fill('evenodd');
    context.strokeStyle = '#ffffff';
    context.lineWidth = 4 / zoom;
    context.strokeRect(x, y, width, height);
    context.strokeStyle = '#7d3f98';
    context.lineWidth = 2 / zoom;
    context.strokeRect(x, y, width, height);
    context.fillStyle = '#ffffff';
    for (const [cornerX, cornerY] of [
      [x, y],
      [x + width, y],
      [x, y + height],
      [x + width, y + height],
    ] as const) {
      context.beginPath();
      context.arc(cornerX, cornerY, 8 / zoom, 0, 2 * Math.PI);
      context.fill();
      context.stroke();
    }
    drawButton(context, x + width / 2, y, zoom);
  }

  #boxOnCanvas(): Box {
    const { x, y, width, height } = this.frame;
    const { view } = this.project.board;
    const start = toCanvas(view, { x, y });
    const end = toCanvas(view, { x: x + width, y: y + height });
    return { left: start.x, top: start.y, right: end.x, bottom: end.y };
  }

  #moved({ x, y, width, height }: CameraFrame, by: Point, scale: number, at: Point): CameraFrame {
    const { zoom } = this.project.board.view;
    const times = Math.max(scale, minFrame / zoom / Math.min(width, height));
    return {
      x: at.x - (at.x - x) * times + by.x,
      y: at.y - (at.y - y) * times + by.y,
      width: width * times,
      height: height * times,
    };
  }

  /** Resizes the frame by a corner. The opposite corner stays where it is. */
  #stretched({ x, y, width, height }: CameraFrame, corner: number, by: Point): CameraFrame {
    const isLeft = corner === Hit.TopLeft || corner === Hit.BottomLeft;
    const isTop = corner === Hit.TopLeft || corner === Hit.TopRight;
    const minSize = minFrame / this.project.board.view.zoom;
    const wider = Math.max(width + (isLeft ? -by.x : by.x), minSize);
    const higher = (wider * height) / width;
    return {
      x: isLeft ? x + width - wider : x,
      y: isTop ? y + height - higher : y,
      width: wider,
      height: higher,
    };
  }

  #keep(): void {
    const frame = this.#frame;
    this.#frame = undefined;
    if (!frame) return;
    const rounded = Object.fromEntries(Object.entries(frame).map(([name, value]) => [name, Math.round(value)]));
    this.project.run([{ type: 'set', id: this.project.slides.currentId, field: 'camera', value: rounded }]);
  }
}

/** Draws the button that resets the frame: four arrows that point outwards. */
function drawButton(context: CanvasRenderingContext2D, x: number, y: number, zoom: number): void {
  context.save();
  context.translate(x, y);
  context.scale(1 / zoom, 1 / zoom);
  context.fillStyle = '#7d3f98';
  context.beginPath();
  context.arc(0, 0, button / 2, 0, 2 * Math.PI);
  context.fill();
  context.strokeStyle = '#ffffff';
  context.lineWidth = 2.5;
  context.lineCap = 'round';
  context.lineJoin = 'round';
  context.stroke(
    new Path2D('M-4-4-10-10M-10-4V-10H-4M4-4 10-10M4-10H10V-4M-4 4-10 10M-10 4V10H-4M4 4 10 10M4 10H10V4'),
  );
  context.restore();
}
