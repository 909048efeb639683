import type { Point } from '#common';
import { FrameTask } from './frame-task.ts';
import { type ImageFit, ImageLayer, type Screen } from './image-layer.ts';
import type { InteractionInput } from './input-mode.ts';
import { RemoteEmitter } from './remote-emitter.ts';

/** Callbacks for events on the canvas. */
export interface OverlayListeners {
  tap?: () => void;
  escape?: () => void;
  interactionStart?: (input: InteractionInput) => void;
}

interface OverlayControllerOptions<State> {
  canvas: HTMLCanvasElement;
  /** Whether an unknown value is a valid state. */
  isState: (state: State | null | undefined) => state is State;
  /** States with the same key are equal. */
  keyOf: (state: State) => string;
}

/**
 * Base class for overlays that cover the whole screen with a canvas. Manages the background image, the listeners, and
 * the synchronisation with other surfaces.
 */
export abstract class OverlayController<State> {
  protected readonly canvas: HTMLCanvasElement;
  protected readonly context: CanvasRenderingContext2D | null;
  protected readonly redraw = new FrameTask(() => this.draw());
  protected readonly image = new ImageLayer(() => this.redrawAll());
  protected readonly emitter: RemoteEmitter<State>;
  protected tell: OverlayListeners = {};
  protected dpr = 1;
  readonly #isState: OverlayControllerOptions<State>['isState'];
  #pendingRemoteState: State | null = null;
  /** The canvas is empty while the browser's graphics process restarts, so a background covers the screen meanwhile. */
  readonly #hideAll = () => {
    this.canvas.style.background = '#000';
  };
  readonly #restore = () => {
    this.canvas.style.background = '';
    this.image.fitAgain();
    this.redrawAll();
  };

  constructor({ canvas, isState, keyOf }: OverlayControllerOptions<State>) {
    this.canvas = canvas;
    this.context = canvas.getContext('2d');
    this.emitter = new RemoteEmitter({ build: () => this.buildRemoteState(), keyOf });
    this.#isState = isState;
    canvas.addEventListener('contextlost', this.#hideAll);
    canvas.addEventListener('contextrestored', this.#restore);
  }

  /** The current state for other surfaces. Null while the canvas has no size. */
  abstract buildRemoteState(): State | null;

  protected abstract get isMeasured(): boolean;

  /** Shows the state of another surface, immediately or with a smooth movement. */
  protected abstract follow(state: State, how: { immediate: boolean }): void;

  protected abstract draw(): void;

  setPattern(address: string | null): void {
    this.image.setSource(address);
  }

  setPatternFit(fit: ImageFit): void {
    this.image.setFit(fit);
  }

  onTap(listener?: () => void): void {
    this.tell.tap = listener;
  }

  onEscape(listener?: () => void): void {
    this.tell.escape = listener;
  }

  onInteractionStart(listener?: (input: InteractionInput) => void): void {
    this.tell.interactionStart = listener;
  }

  onRemoteStateChange(listener?: (state: State) => void): void {
    this.emitter.listener = listener;
  }

  /**
   * Shows a state from another surface. Ignores this surface's own states, which come back through the shared store.
   */
  setRemoteState(state: State | null | undefined): void {
    if (!this.#isState(state) || this.emitter.isOwn(state)) return;
    this.emitter.drop();
    if (this.isMeasured) this.follow(state, { immediate: false });
    else this.#pendingRemoteState = state;
  }

  destroy(): void {
    this.canvas.removeEventListener('contextlost', this.#hideAll);
    this.canvas.removeEventListener('contextrestored', this.#restore);
    for (const part of [this.redraw, this.image, this.emitter]) part.destroy();
    this.tell = {};
  }

  /** Subclasses call this after each change of size, when they have updated everything that depends on it. */
  protected resized(screen: Screen): void {
    this.dpr = screen.dpr;
    this.image.setScreen(screen);
    const received = this.#pendingRemoteState;
    this.#pendingRemoteState = null;
    if (received) this.follow(received, { immediate: true });
    else this.emitter.schedule();
  }

  protected redrawAll(): void {
    this.redraw.request();
  }

  /** Position of the pointer on the canvas in CSS pixels. */
  protected positionOf({ clientX, clientY }: PointerEvent): Point {
    const { left, top } = this.canvas.getBoundingClientRect();
    return { x: clientX - left, y: clientY - top };
  }
}
