import { clamp, type Point, type Rect } from '#common';
import {
  DragGestureRecognizer,
  GestureEventPhase,
  HoverGestureRecognizer,
  type KeyboardGestureEvent,
  KeyboardGestureRecognizer,
  PinchGestureRecognizer,
  PointerButton,
  type PointerGestureEvent,
  TapGestureRecognizer,
  TwoFingerTapGestureRecognizer,
  type WheelGestureEvent,
  WheelGestureRecognizer,
} from '#gestures';
import { RemoteSurfaceController, type RemoteSurfaceElements } from '#widgets/overlay';
import { drawShapePath } from '../aperture/shape-paths.ts';
import { arrowSteps, spotlightHotkeys } from '../aperture/spotlight-gestures.ts';
import {
  isSpotlightRemoteState,
  type SpotlightRemoteState,
  type SpotlightShape,
  spotlightStateKey,
} from '../aperture/spotlight-remote-state.ts';

/** How far the edge of a spot may be outside the rectangle, as a share of its size. */
const OUTSIDE = 0.04;

/**
 * A miniature of the spot on another screen. Its position and size are stored as shares of the rectangle, so that a
 * resize doesn't change them.
 */
export class SpotlightRemoteSurfaceController extends RemoteSurfaceController<SpotlightRemoteState> {
  static readonly SPOTLIGHT_CORNER_RADIUS_PCT = 0.012;

  readonly #hover = new HoverGestureRecognizer({
    supportedEventTypes: ['pointermove'],
    handler: (event) => this.#movePointer(event),
  });
  #spotShape: SpotlightShape = 'circle';
  #spotCenter: Point = { x: 0.5, y: 0.5 };
  /** As shares of the rectangle's shorter side. */
  #spotRadiusPct = 0.12;
  #spotWidthPct = 0.25;
  #spotHeightPct = 0.25;
  #arrowStep = 100;
  #hoverEnabled = false;
  #wheelAxis: 'horizontal' | 'vertical' | null = null;
  #tellShape: ((shape: SpotlightShape) => void) | undefined;

  constructor(elements: RemoteSurfaceElements) {
    super(elements, spotlightStateKey);
    const touchAndPen = ['touch', 'pen'] as const;
    const movePointer = (event: PointerGestureEvent) => this.#movePointer(event);
    const mouseTap = new TapGestureRecognizer({
      gestureName: 'spotlight-surface-mouse-tap',
      supportedInputTypes: ['mouse'],
      maxSimultaneousGestures: 1,
      handler: (event) => this.#tap(event),
    });
    const touchTap = new TapGestureRecognizer({
      gestureName: 'spotlight-surface-touch-tap',
      supportedInputTypes: touchAndPen,
      maxSimultaneousGestures: 1,
      handler: (event) => this.#tap(event),
    });
    const mouseDrag = new DragGestureRecognizer({
      gestureName: 'spotlight-surface-mouse-drag',
      supportedInputTypes: ['mouse'],
      minDistancePending: 2,
      captureOnStart: [this.#hover, mouseTap],
      handler: movePointer,
    });
    const touchDrag = new DragGestureRecognizer({
      gestureName: 'spotlight-surface-touch-drag',
      supportedInputTypes: touchAndPen,
      minDistancePending: 5,
      maxSimultaneousGestures: 1,
      maxPointersWhileActive: 1,
      captureOnStart: [this.#hover, touchTap],
      handler: movePointer,
    });
    this.addRecognizers(
      mouseDrag,
      mouseTap,
      touchTap,
      touchDrag,
      new TwoFingerTapGestureRecognizer({
        gestureName: 'spotlight-surface-shape-toggle',
        handler: ({ phase }) => phase === GestureEventPhase.complete && this.#toggleShape(),
      }),
      new PinchGestureRecognizer({
        gestureName: 'spotlight-surface-pinch',
        captureOnStart: [this.#hover, touchDrag, touchTap],
        handler: ({ phase, deltaScale }) => phase === GestureEventPhase.update && this.#scale(deltaScale),
      }),
      new WheelGestureRecognizer({
        gestureName: 'spotlight-surface-wheel',
        completeAllOnStart: [touchDrag],
        handler: (event) => this.#wheel(event),
      }),
      new KeyboardGestureRecognizer({
        hotkeys: [spotlightHotkeys.space, ...arrowSteps.keys()],
        handler: (event) => this.#key(event),
      }),
    );
  }

  setShape(shape: SpotlightShape): void {
    if (shape === this.#spotShape) return;
    this.#spotShape = shape;
    this.show({ report: true });
  }

  setArrowStepSize(pixels: number): void {
    this.#arrowStep = pixels;
  }

  /** Whether the spot follows the mouse while no button is pressed. */
  setHoverEnabled(enabled: boolean): void {
    if (enabled === this.#hoverEnabled) return;
    this.#hoverEnabled = enabled;
    if (enabled) this.gestures.addGestureRecognizer(this.#hover);
    else this.gestures.removeGestureRecognizer(this.#hover);
  }

  onShapeChange(listener?: (shape: SpotlightShape) => void): void {
    this.#tellShape = listener;
  }

  setRemoteState(state: SpotlightRemoteState | null | undefined): void {
    if (!isSpotlightRemoteState(state) || this.emitter.isOwn(state)) return;
    this.emitter.drop();
    const { shape, canvasWidth, canvasHeight } = state;
    if (shape !== this.#spotShape) {
      this.#spotShape = shape;
      this.#tellShape?.(shape);
    }
    this.#spotRadiusPct = clampPct(state.radius / Math.min(canvasWidth, canvasHeight));
    this.#spotWidthPct = clampPct(state.width / canvasWidth);
    this.#spotHeightPct = clampPct(state.height / canvasHeight);
    this.#spotCenter = this.#clampSpotCenter({ x: state.x / canvasWidth, y: state.y / canvasHeight });
    this.show({ report: false });
  }

  buildRemoteState(): SpotlightRemoteState | null {
    const { width, height } = this.rectGeometry;
    if (width === 0) return null;
    return {
      shape: this.#spotShape,
      x: this.#spotCenter.x * width,
      y: this.#spotCenter.y * height,
      radius: this.#spotRadiusPct * Math.min(width, height),
      width: this.#spotWidthPct * width,
      height: this.#spotHeightPct * height,
      canvasWidth: width,
      canvasHeight: height,
    };
  }

  override destroy(): void {
    super.destroy();
    this.#tellShape = undefined;
  }

  protected drawIndicator(context: CanvasRenderingContext2D, rect: Rect): void {
    const { INDICATOR_ALPHA, INDICATOR_COLOR } = RemoteSurfaceController;
    const shorter = Math.min(rect.width, rect.height);
    const x = rect.x + this.#spotCenter.x * rect.width;
    const y = rect.y + this.#spotCenter.y * rect.height;
    const width = this.#spotWidthPct * rect.width;
    const height = this.#spotHeightPct * rect.height;
    context.beginPath();
    if (this.#spotShape === 'circle') context.arc(x, y, this.#spotRadiusPct * shorter, 0, 2 * Math.PI);
    else if (this.#spotShape !== 'square') drawShapePath(context, this.#spotShape, x, y, width, height);
    else {
      const corner = SpotlightRemoteSurfaceController.SPOTLIGHT_CORNER_RADIUS_PCT * shorter;
      context.roundRect(x - width / 2, y - height / 2, width, height, corner);
    }
    context.globalAlpha = INDICATOR_ALPHA;
    context.fillStyle = INDICATOR_COLOR;
    context.fill();
  }

  #movePointer({ final, center }: PointerGestureEvent): void {
    if (!final) this.#setSpotCenterFromLocalPx(center);
  }

  #tap({ phase, center, triggeringInput }: PointerGestureEvent): void {
    if (phase !== GestureEventPhase.complete) return;
    if (triggeringInput.button === PointerButton.Secondary) this.#toggleShape();
    else this.#setSpotCenterFromLocalPx(center);
  }

  #wheel({ phase, deltaScale, deltaTranslation, isScaling, isTranslating }: WheelGestureEvent): void {
    if (phase === GestureEventPhase.complete || phase === GestureEventPhase.cancel) {
      this.#wheelAxis = null;
      return;
    }
    const { x, y } = deltaTranslation;
    this.#wheelAxis ??= Math.abs(x) >= Math.abs(y) ? 'horizontal' : 'vertical';
    const { width, height } = this.rectGeometry;
    if (width === 0) return;
    if (isScaling) this.#scale(deltaScale);
    if (!isTranslating) return;
    if (this.#spotShape === 'circle') {
      this.#spotRadiusPct = clampPct(this.#spotRadiusPct + (2 * y) / Math.min(width, height));
    } else if (this.#wheelAxis === 'vertical') this.#spotHeightPct = clampPct(this.#spotHeightPct + (2 * y) / height);
    else this.#spotWidthPct = clampPct(this.#spotWidthPct - (2 * x) / width);
    this.show({ report: true });
  }

  #key({ phase, hotkey }: KeyboardGestureEvent): void {
    const isFirst = phase === GestureEventPhase.start;
    if (!isFirst && phase !== GestureEventPhase.update) return;
    if (hotkey === spotlightHotkeys.space) {
      if (isFirst) this.#toggleShape();
      return;
    }
    const step = arrowSteps.get(hotkey);
    const { width, height } = this.rectGeometry;
    if (!step || width === 0) return;
    this.#moveSpotTo({
      x: this.#spotCenter.x + (step.x * this.#arrowStep) / width,
      y: this.#spotCenter.y + (step.y * this.#arrowStep) / height,
    });
  }

  #toggleShape(): void {
    this.#spotShape = this.#spotShape === 'circle' ? 'square' : 'circle';
    this.#tellShape?.(this.#spotShape);
    this.show({ report: true });
  }

  #scale(factor: number): void {
    if (this.#spotShape === 'circle') this.#spotRadiusPct = clampPct(this.#spotRadiusPct * factor);
    else {
      this.#spotWidthPct = clampPct(this.#spotWidthPct * factor);
      this.#spotHeightPct = clampPct(this.#spotHeightPct * factor);
    }
    this.show({ report: true });
  }

  #setSpotCenterFromLocalPx({ x, y }: Point): void {
    const { width, height } = this.rectGeometry;
    if (width > 0) this.#moveSpotTo({ x: x / width, y: y / height });
  }

  #moveSpotTo(center: Point): void {
    this.#spotCenter = this.#clampSpotCenter(center);
    this.show({ report: true });
  }

  #clampSpotCenter({ x, y }: Point): Point {
    const isCircle = this.#spotShape === 'circle';
    const across = (isCircle ? this.#spotRadiusPct : this.#spotWidthPct / 2) + OUTSIDE;
    const down = (isCircle ? this.#spotRadiusPct : this.#spotHeightPct / 2) + OUTSIDE;
    return { x: clamp(x, -across, 1 + across), y: clamp(y, -down, 1 + down) };
  }
}

function clampPct(size: number): number {
  return clamp(size, 0.02, 1.4);
}
