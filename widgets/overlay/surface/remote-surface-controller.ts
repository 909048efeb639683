import type { Rect, Size } from '#common';
import { GestureManager, type InputProcessor } from '#gestures';
import { FrameTask } from '../canvas/frame-task.ts';
import { RemoteEmitter } from '../canvas/remote-emitter.ts';
import { fitRect, RECT_PADDING } from './fit-rect.ts';

export const DEFAULT_ASPECT_RATIO = 16 / 9;

export interface RemoteSurfaceElements {
  canvas: HTMLCanvasElement;
  /** An element above the rectangle, which gets the input. */
  target: HTMLElement;
}

/**
 * Base class for remote controls of an overlay on another screen. Shows a rectangle with the aspect ratio of that
 * screen, and in it what the overlay shows. Both sides send their changes to each other.
 */
export abstract class RemoteSurfaceController<State> {
  static readonly RECT_PADDING = RECT_PADDING;
  static readonly RECT_CORNER_RADIUS = 8;
  static readonly RECT_COLOR = '#888888';
  static readonly RECT_ALPHA = 0.2;
  static readonly INDICATOR_COLOR = '#aaaaaa';
  static readonly INDICATOR_ALPHA = 0.4;
  static readonly BACKGROUND_COLOR = '#1E1A28';

  protected readonly target: HTMLElement;
  protected readonly gestures: GestureManager;
  protected readonly emitter: RemoteEmitter<State>;
  protected dpr = 1;
  readonly #context: CanvasRenderingContext2D | null;
  readonly #redraw = new FrameTask(() => this.#draw());
  /** Canvases are empty after the browser's graphics process has restarted. */
  readonly #redrawLater = () => this.#redraw.request();
  #surface: Size = { width: 0, height: 0 };
  #aspectRatio = DEFAULT_ASPECT_RATIO;

  constructor({ canvas, target }: RemoteSurfaceElements, keyOf: (state: State) => string) {
    this.target = target;
    this.#context = canvas.getContext('2d');
    canvas.addEventListener('contextrestored', this.#redrawLater);
    this.gestures = new GestureManager({ target, shouldPreventScrolling: true });
    this.emitter = new RemoteEmitter({ build: () => this.buildRemoteState(), keyOf });
  }

  /** The current state in pixels of the rectangle. Null while the rectangle is empty. */
  abstract buildRemoteState(): State | null;

  /** Draws what the overlay shows into a rectangle in device pixels. Everything outside it is clipped. */
  protected abstract drawIndicator(context: CanvasRenderingContext2D, rect: Rect): void;

  /** Position and size of the rectangle in CSS pixels of the surface. */
  get rectGeometry(): Rect {
    return fitRect(this.#surface, this.#aspectRatio);
  }

  setCanvasSize(width: number, height: number, dpr: number): void {
    this.#surface = { width, height };
    this.dpr = dpr;
    this.rectChanged();
  }

  setAspectRatio(aspectRatio: number): void {
    if (aspectRatio === this.#aspectRatio || !Number.isFinite(aspectRatio) || aspectRatio <= 0) return;
    this.#aspectRatio = aspectRatio;
    this.rectChanged();
  }

  onRemoteStateChange(listener?: (state: State) => void): void {
    this.emitter.listener = listener;
  }

  destroy(): void {
    this.#context?.canvas.removeEventListener('contextrestored', this.#redrawLater);
    this.gestures.destroy();
    this.#redraw.destroy();
    this.emitter.destroy();
  }

  protected addRecognizers(...recognizers: readonly InputProcessor[]): void {
    for (const recognizer of recognizers) this.gestures.addGestureRecognizer(recognizer);
  }

  protected rectChanged(): void {
    this.show({ report: true });
  }

  /** Redraws. `report` is false if the change came from the other surface. */
  protected show({ report }: { report: boolean }): void {
    if (report) this.emitter.schedule();
    this.#redraw.request();
  }

  #draw(): void {
    const context = this.#context;
    if (!context || this.#surface.width * this.#surface.height === 0) return;
    const { BACKGROUND_COLOR, RECT_ALPHA, RECT_COLOR, RECT_CORNER_RADIUS } = RemoteSurfaceController;
    context.fillStyle = BACKGROUND_COLOR;
    context.fillRect(0, 0, context.canvas.width, context.canvas.height);
    const { x, y, width, height } = this.rectGeometry;
    if (width === 0) return;
    const rect = { x: x * this.dpr, y: y * this.dpr, width: width * this.dpr, height: height * this.dpr };
    context.save();
    context.beginPath();
    context.roundRect(rect.x, rect.y, rect.width, rect.height, RECT_CORNER_RADIUS * this.dpr);
    context.globalAlpha = RECT_ALPHA;
    context.fillStyle = RECT_COLOR;
    context.fill();
    context.clip();
    this.drawIndicator(context, rect);
    context.restore();
  }
}
