/*
 * Turns mouse, touch, pen, wheel and keyboard input into changes of a moving aperture, and paints
 * the darkened canvas around it. Handlers translate a gesture into a position, a size factor or a
 * shape according to the input mode. The aperture then calls back, which requests a redraw and,
 * where needed, a report of the new state. Setters change the same aperture, the look that draw
 * reads, or the rules for input. Drawing repaints just the old and new surroundings of the spot
 * where it can, so code that alters more of the canvas has to clear the remembered area first.
 */
import { clamp, type Point, type Rect, unionRect } from '#common';
import {
  GestureEventPhase,
  GestureManager,
  type HotkeyChord,
  type KeyboardGestureEvent,
  PointerButton,
  type PointerGestureEvent,
  type WheelGestureEvent,
} from '#gestures';
import {
  type FocusIndicatorProfile,
  focusColours,
  OverlayController,
  type OverlayInputMode,
  type OverlayListeners,
} from '#widgets/overlay';
import { besideArea } from './aperture.ts';
import { MovingAperture } from './moving-aperture.ts';
import { PictureInPicture, pipPlacementForX } from './picture-in-picture.ts';
import { areaOf, drawSpotlight, type SpotlightLook } from './spotlight-drawing.ts';
import { arrowSteps, createSpotlightRecognizers, spotlightHotkeys } from './spotlight-gestures.ts';
import {
  isSpotlightRemoteState,
  type SpotlightRemoteState,
  type SpotlightShape,
  spotlightStateKey,
} from './spotlight-remote-state.ts';

/** In CSS pixels. */
export const DEFAULT_ARROW_STEP = 100;
/** How much pressing a size key changes the radius. */
export const KEYBOARD_RESIZE_STEP = 8;
/** Limits of the factor by which a single wheel event changes the size. */
export const WHEEL_SCALE_MIN = 0.95;
export const WHEEL_SCALE_MAX = 1.05;

/** "preview": the spot moves to the pointer, and a miniature of the screen is shown meanwhile. */
export type SpotlightInputMode = OverlayInputMode | 'preview';

/**
 * Arrays are compared by identity as map keys. A lookup succeeds with the very arrays from
 * spotlightHotkeys, not with an equal array built elsewhere.
 */
const growth: ReadonlyMap<HotkeyChord, number> = new Map<HotkeyChord, number>([
  [spotlightHotkeys.increaseSize, KEYBOARD_RESIZE_STEP],
  [spotlightHotkeys.increaseSizeShifted, KEYBOARD_RESIZE_STEP],
  [spotlightHotkeys.increaseSizeNumpad, KEYBOARD_RESIZE_STEP],
  [spotlightHotkeys.decreaseSize, -KEYBOARD_RESIZE_STEP],
  [spotlightHotkeys.decreaseSizeNumpad, -KEYBOARD_RESIZE_STEP],
]);

/**
 * The image and the ring are left out because draw works them out for each frame, the ring from
 * the three fields below.
 */
interface Look extends Omit<SpotlightLook, 'image' | 'ring'> {
  focusStyle: FocusIndicatorProfile;
  isFocusVisible: boolean;
  isSafetyEdgeVisible: boolean;
}

interface SpotListeners extends OverlayListeners {
  close?: () => void;
  shape?: (shape: SpotlightShape) => void;
}

/** The canvas that darkens the screen except for one spot. Converts input to movements of the spot, and draws it. */
export class SpotlightController extends OverlayController<SpotlightRemoteState> {
  /**
   * Just narrows the inherited type. Without "declare", the field could be defined anew here and
   * overwrite what the base constructor assigned.
   */
  declare protected tell: SpotListeners;
  readonly #gestures: GestureManager;
  readonly #recognizers = createSpotlightRecognizers({
    pointerMove: (event) => this.#movePointer(event),
    mouseTap: (event) => this.#tapMouse(event),
    touchTap: (event) => this.#tapTouch(event),
    doubleTap: (event) => this.#tapTwice(event),
    twoFingerTap: ({ phase }) => phase === GestureEventPhase.complete && this.#toggleShapeIfAllowed(),
    touchTransform: (event) => this.#transform(event),
    wheel: (event) => this.#wheel(event),
    keyboard: (event) => this.#key(event),
    identifyTarget: ({ point }) => (this.isPointInSpotlight(point) ? 'spotlight' : undefined),
  });
  readonly #pip = new PictureInPicture(() => this.redraw.request());
  /**
   * Each change is drawn, but the state is scheduled for sending just when the aperture asks for a
   * report.
   */
  readonly #aperture = new MovingAperture(({ report }) => {
    if (report) this.emitter.schedule();
    this.redraw.request();
  });
  /** The area of the last drawn spot in device pixels. Null if everything must be redrawn. */
  #spotArea: Rect | null = null;
  #look: Look = {
    colour: '#000000',
    opacity: 0.7,
    edge: null,
    focusStyle: 'active',
    ringColours: focusColours,
    isFocusVisible: false,
    isSafetyEdgeVisible: false,
  };
  #coveredArea: Rect | null = null;
  #inputMode: SpotlightInputMode = 'direct';
  /**
   * Mirrors whether the hover recogniser is registered. It starts as false because the constructor
   * adds just the others.
   */
  #hoverEnabled = false;
  #allowShapeToggleGestures = true;
  #allowDoubleTapClose = true;
  #animateKeyboardMovement = false;
  #keyboardInputEnabled = true;
  #arrowStep = DEFAULT_ARROW_STEP;
  /**
   * Chosen by the first wheel event and kept until the gesture ends, so a slight drift can't
   * switch the direction midway.
   */
  #wheelAxis: 'horizontal' | 'vertical' | null = null;
  /**
   * Stored in a field because removeEventListener needs the same function that was added.
   */
  readonly #hearContact = (event: PointerEvent) => this.#contact(event);

  constructor({ canvas }: { canvas: HTMLCanvasElement }) {
    super({ canvas, isState: isSpotlightRemoteState, keyOf: spotlightStateKey });
    canvas.addEventListener('pointerdown', this.#hearContact);
    this.#gestures = new GestureManager({ target: canvas, shouldPreventScrolling: true });
    for (const recognizer of this.#recognizers.others) this.#gestures.addGestureRecognizer(recognizer);
  }

  /** Called after a change of size, which clears the canvas. */
  setSize(width: number, height: number, dpr: number): void {
    // Drawing reads the surface back from the aperture, so this has to come before the draw below.
    this.#aperture.setSurface({ width, height });
    this.resized({ width, height, dpr });
    // The remembered area describes pixels that are gone. Null makes draw paint the whole canvas.
    this.#spotArea = null;
    // Draw now, not on the next frame: until then the whole screen would be bright.
    this.draw();
  }

  /** Changes the shape but not the size. */
  setShape(shape: SpotlightShape): void {
    this.#aperture.setShape(shape);
  }

  /** Sets the diameter, which is also the width and height of other shapes. */
  setApertureSize(diameter?: number): void {
    if (diameter !== undefined) this.#aperture.setDiameter(diameter);
  }

  setInputMode(mode: SpotlightInputMode): void {
    // Without this check, setting the same mode again would stop a glide in progress.
    if (mode === this.#inputMode) return;
    this.#inputMode = mode;
    this.#aperture.stopOwnGlide();
    this.redrawAll();
  }

  setArrowStepSize(pixels: number): void {
    this.#arrowStep = pixels;
  }

  /** Whether the spot follows the mouse while no button is pressed. */
  setHoverEnabled(enabled: boolean): void {
    // Keeps the recogniser from being added twice.
    if (enabled === this.#hoverEnabled) return;
    this.#hoverEnabled = enabled;
    if (enabled) this.#gestures.addGestureRecognizer(this.#recognizers.hover);
    else this.#gestures.removeGestureRecognizer(this.#recognizers.hover);
  }

  /**
   * Applies to the two-finger tap, the secondary mouse button and the space key alike.
   */
  setAllowShapeToggleGestures(allowed: boolean): void {
    this.#allowShapeToggleGestures = allowed;
  }

  setAllowDoubleTapClose(allowed: boolean): void {
    this.#allowDoubleTapClose = allowed;
  }

  setKeepInBounds(keep: boolean): void {
    this.#aperture.setKeepInBounds(keep);
  }

  setAnimateKeyboardMovement(animate: boolean): void {
    this.#animateKeyboardMovement = animate;
    if (!animate) this.#aperture.stopKeyboardMove();
  }

  setKeyboardInputEnabled(enabled: boolean): void {
    this.#keyboardInputEnabled = enabled;
    // Once input is disabled, #key ignores further key events, so a move in progress has to be
    // stopped here.
    if (!enabled) this.#aperture.stopKeyboardMove();
  }

  setBackgroundColor(colour: string): void {
    this.#restyle({ colour });
  }

  setBackgroundAlpha(opacity: number): void {
    this.#restyle({ opacity });
  }

  setApertureEdge(edge: SpotlightLook['edge']): void {
    this.#restyle({ edge });
  }

  /**
   * Shows the ring even without keyboard focus. If the screen is hardly dimmed, the spot would be invisible otherwise.
   */
  setSafetyEdgeVisible(isSafetyEdgeVisible: boolean): void {
    this.#restyle({ isSafetyEdgeVisible });
  }

  setFocusIndicatorVisible(isFocusVisible: boolean): void {
    this.#restyle({ isFocusVisible });
  }

  setFocusIndicatorStyle(focusStyle: FocusIndicatorProfile): void {
    this.#restyle({ focusStyle });
  }

  setFocusIndicatorColor(middle: string): void {
    // Copies the colours instead of changing them, because the initial object is the shared
    // focusColours.
    this.#restyle({ ringColours: { ...this.#look.ringColours, middle } });
  }

  setFocusIndicatorUnderlayColor(underlay: string): void {
    this.#restyle({ ringColours: { ...this.#look.ringColours, underlay } });
  }

  /**
   * Sets an area that is hidden by something above the canvas. The spot is drawn beside it, but its actual position
   * doesn't change.
   */
  setCoveredArea(area: Rect | null): void {
    this.#coveredArea = area;
    // A partial redraw is enough, because draw repaints both the last drawn area and the new one.
    this.redraw.request();
  }

  onClose(listener?: () => void): void {
    this.tell.close = listener;
  }

  onShapeChange(listener?: (shape: SpotlightShape) => void): void {
    this.tell.shape = listener;
  }

  buildRemoteState(): SpotlightRemoteState | null {
    return this.#aperture.toRemoteState();
  }

  isPointInSpotlight(point: Point): boolean {
    return this.#aperture.contains(point, this.context);
  }

  override destroy(): void {
    // Input is cut off first, so that no gesture reaches the aperture or the miniature once they
    // are destroyed.
    this.canvas.removeEventListener('pointerdown', this.#hearContact);
    this.#gestures.destroy();
    super.destroy();
    for (const part of [this.#pip, this.#aperture]) part.destroy();
  }

  protected get isMeasured(): boolean {
    return this.#aperture.isMeasured;
  }

  protected follow(state: SpotlightRemoteState, how: { immediate: boolean }): void {
    if (this.#aperture.follow(state, how)) this.tell.shape?.(state.shape);
  }

  protected draw(): void {
    const { current, shape, surface, isMeasured } = this.#aperture;
    if (!this.context || !isMeasured) return;
    // Moves just the drawn spot. The aperture keeps its real position, which is also what the
    // miniature gets below.
    const center = this.#coveredArea ? besideArea(current, shape, this.#coveredArea, surface) : current;
    const spot = { center, shape, size: current, dpr: this.dpr };
    // The safety edge takes the place of the coloured edge line and brings up the ring. Keyboard
    // focus alone shows the ring along with that line.
    const { colour, opacity, edge, focusStyle, ringColours, isFocusVisible, isSafetyEdgeVisible } = this.#look;
    const area = areaOf(spot);
    // The old area must be darkened again and the new one cut out. If the last spot covered x from
    // 100 to 300 and this one covers 150 to 350, the redrawn part reaches from 100 to 350.
    drawSpotlight(this.context, this.#spotArea ? unionRect(this.#spotArea, area) : wholeOf(this.canvas), spot, {
      colour,
      opacity,
      image: this.image.fillFor(this.context),
      edge: isSafetyEdgeVisible ? null : edge,
      ring: isFocusVisible || isSafetyEdgeVisible ? focusStyle : null,
      ringColours,
    });
    this.#spotArea = area;
    if (this.#inputMode !== 'preview') return;
    this.#pip.draw(this.context, surface, this.dpr, { aperture: current, shape });
    // The miniature may lie outside the spot's area, so the next draw has to repaint everything to
    // move or remove it.
    this.#spotArea = null;
  }

  /** Redraws everything, not just the area around the spot. */
  protected override redrawAll(): void {
    this.#spotArea = null;
    this.redraw.request();
  }

  /** In direct mode, pressing moves the spot immediately, before a gesture has been recognised. */
  #contact(event: PointerEvent): void {
    const { isPrimary, pointerType, button } = event;
    // Touch and pen contacts pass with any button, a mouse just with its main one. Further fingers
    // are ignored, so they don't pull the spot away from the first.
    if (this.#inputMode !== 'direct' || !isPrimary || (pointerType === 'mouse' && button !== PointerButton.Main))
      return;
    this.tell.interactionStart?.('pointer');
    this.#aperture.glideTo(this.positionOf(event));
  }

  #movePointer(event: PointerGestureEvent): void {
    if (this.#beginPointerEvent(event)) this.#followPointer(event);
  }

  #transform(event: PointerGestureEvent): void {
    if (!this.#beginPointerEvent(event)) return;
    // Falls back to pointersDown when pointerInput is empty, which is why this is || and not ??. A
    // single finger yields no scale, so #followPointer treats it as a plain movement.
    const isPinch = (event.pointerInput.length || event.pointersDown) >= 2;
    this.#followPointer(event, isPinch ? event.deltaScale : undefined);
  }

  /** Returns whether the event is a movement. */
  #beginPointerEvent({ phase, final, center }: PointerGestureEvent): boolean {
    const isPreview = this.#inputMode === 'preview';
    if (final) {
      if (isPreview) this.#pip.scheduleHide();
      return false;
    }
    if (phase === GestureEventPhase.start) {
      this.tell.interactionStart?.('pointer');
      // Decided once at the start, so a drag that began on the miniature keeps steering through it
      // even after leaving it.
      if (isPreview) this.#pip.holdsGesture = this.#pip.contains(center, this.#aperture.surface);
    }
    if (isPreview) this.#pip.show();
    return true;
  }

  /**
   * Without a pinch, direct mode glides to the pointer. In the other cases the spot is put in
   * place together with the scale. Indirect mode adds the pointer's movement to the current
   * position, so (500, 300) moved by (10, -4) becomes (510, 296). Preview mode uses the pointer's
   * position, converted first if the gesture belongs to the miniature.
   */
  #followPointer({ center, deltaTranslation }: PointerGestureEvent, scale?: number): void {
    if (this.#inputMode === 'direct' && scale === undefined) {
      this.#aperture.glideTo(center);
      return;
    }
    const { current, surface } = this.#aperture;
    let place = center;
    if (this.#inputMode === 'indirect') {
      place = { x: current.x + deltaTranslation.x, y: current.y + deltaTranslation.y };
    } else if (this.#pip.holdsGesture) place = this.#pip.toCanvas(center, surface);
    this.#aperture.put(place, scale);
  }

  /**
   * In direct mode the main button needs no movement here, because #contact has already started it
   * on pressing.
   */
  #tapMouse({ phase, triggeringInput }: PointerGestureEvent): void {
    if (phase !== GestureEventPhase.complete) return;
    this.tell.tap?.();
    if (triggeringInput.button === PointerButton.Secondary) this.#toggleShapeIfAllowed();
    else if (this.#inputMode === 'preview') this.#flashPip();
  }

  #tapTouch({ phase, center }: PointerGestureEvent): void {
    if (phase !== GestureEventPhase.complete) return;
    this.tell.tap?.();
    if (this.#inputMode === 'preview') this.#flashPip();
    if (this.#inputMode !== 'direct') return;
    this.tell.interactionStart?.('pointer');
    this.#aperture.glideTo(center);
  }

  #tapTwice({ phase, center }: PointerGestureEvent): void {
    if (phase !== GestureEventPhase.complete) return;
    if (this.#inputMode === 'preview') {
      // In preview mode a double tap moves the miniature instead of closing, whatever
      // #allowDoubleTapClose says. The placement is set first, so the flash shows it in its new
      // place.
      this.#pip.placement = pipPlacementForX(center.x, this.#aperture.surface.width);
      this.#flashPip();
    } else if (this.#allowDoubleTapClose) this.tell.close?.();
  }

  /**
   * A tap has no final movement event that would hide the miniature, so hiding is scheduled right
   * away.
   */
  #flashPip(): void {
    this.#pip.show();
    this.#pip.scheduleHide();
  }

  #wheel({ phase, deltaTranslation, deltaScale, isScaling, isTranslating }: WheelGestureEvent): void {
    const isPreview = this.#inputMode === 'preview';
    if (phase === GestureEventPhase.complete || phase === GestureEventPhase.cancel) {
      this.#wheelAxis = null;
      if (isPreview) this.#pip.scheduleHide();
      return;
    }
    const { x, y } = deltaTranslation;
    this.#wheelAxis ??= Math.abs(x) >= Math.abs(y) ? 'horizontal' : 'vertical';
    if (isPreview) this.#pip.show();
    if (!isScaling && !isTranslating) return;
    if (phase === GestureEventPhase.start) this.tell.interactionStart?.('pointer');
    const turned = this.#wheelAxis === 'horizontal' ? -x : y;
    // A scaling gesture brings its own factor. Otherwise the distance gives it: a vertical 3
    // results in 1.03, a horizontal 3 in 0.97, and a vertical 100 would result in 2 but is limited
    // to 1.05.
    const scale = isScaling ? deltaScale : clamp(1 + turned / 100, WHEEL_SCALE_MIN, WHEEL_SCALE_MAX);
    // Passing the current position changes the size alone.
    this.#aperture.put(this.#aperture.current, scale);
  }

  #key({ phase, hotkey }: KeyboardGestureEvent): void {
    // Holding a key repeats moves and size changes, while space and escape act on the first event
    // alone. Otherwise a held space key would keep flipping the shape.
    const isFirst = phase === GestureEventPhase.start;
    if (!this.#keyboardInputEnabled || !(isFirst || phase === GestureEventPhase.update)) return;
    const step = arrowSteps.get(hotkey);
    const change = growth.get(hotkey);
    // A size change is 8 or -8 and not 0, so testing for truth is enough. It also means that
    // change is set whenever step isn't.
    if (step || change) {
      if (isFirst) this.tell.interactionStart?.('keyboard');
      if (step) this.#step(step);
      else this.#aperture.resizeBy(change!);
    } else if (isFirst && hotkey === spotlightHotkeys.space) this.#toggleShapeIfAllowed();
    else if (isFirst && hotkey === spotlightHotkeys.escape) (this.tell.escape ?? this.tell.close)?.();
  }

  #step({ x, y }: Point): void {
    this.#aperture.moveBy(x * this.#arrowStep, y * this.#arrowStep, { animate: this.#animateKeyboardMovement });
  }

  #toggleShapeIfAllowed(): void {
    if (!this.#allowShapeToggleGestures) return;
    // Any shape other than a circle becomes a circle, so a heart turns into a circle first and
    // into a square the next time.
    this.#aperture.shape = this.#aperture.shape === 'circle' ? 'square' : 'circle';
    this.tell.shape?.(this.#aperture.shape);
    this.#aperture.place({});
  }

  #restyle(change: Partial<Look>): void {
    this.#look = { ...this.#look, ...change };
    // Colour and opacity affect the whole canvas, so a partial redraw would leave the old look
    // outside the spot's area.
    this.redrawAll();
  }
}

/**
 * The canvas element's own width and height count device pixels, the same unit as areaOf.
 */
function wholeOf({ width, height }: HTMLCanvasElement): Rect {
  return { x: 0, y: 0, width, height };
}
