/*
 * Turns pointer, touch and wheel input into selection and transform actions of the engine. Before
 * a gesture begins, the engine is asked whether it accepts that kind of gesture for the input, so
 * the rules about what can be selected or moved stay there. Accepted gestures are converted to the
 * engine's event format and sent to the action that fits. The one state kept here is which pinch
 * holds which object, so that several objects can be transformed at once without two pinches
 * sharing one.
 */
import {
  DoubleTapGestureRecognizer,
  DragGestureRecognizer,
  GestureEventPhase,
  type GestureTargetQuery,
  HoverGestureRecognizer,
  type InputProcessor,
  isTarget,
  PinchGestureRecognizer,
  PointerButton,
  type PointerGestureEvent,
  type PointerRecognizerOptions,
  PressGestureRecognizer,
  TapGestureRecognizer,
  TripleTapGestureRecognizer,
  TwoFingerTapGestureRecognizer,
  WheelGestureRecognizer,
} from '#gestures';
import type { Enumeration } from '#platform/engine';
import { SelectGestureKind as Kind } from '#platform/engine/objects';
import type { CursorType } from '../modules/cursor.ts';
import { toEngineGestureEvent, toEnginePointerInput, toEngineTapEvent } from '../tools/converters.ts';
import { RecognizingTool } from '../tools/recognizing-tool.ts';

/** The engine's hover kinds in order. */
const hoverCursors: readonly CursorType[] = [
  'default',
  'default-plus',
  'pointer',
  'copy',
  'not-allowed',
  'move',
  'pointer',
];
/**
 * An index into `hoverCursors`. Index 6 shows `pointer` too, but only this one turns into
 * `grabbing` while a pointer is down.
 */
const followingKind = 2;

/**
 * The position is the tap count minus one: a count of 3 picks `tripleTapAction`, and a higher
 * count finds nothing and is ignored.
 */
const tapActions = ['singleTapAction', 'doubleTapAction', 'tripleTapAction'] as const;

/** A single finger may hold an object: it has moved, turned or spread enough once it has done so this much. */
const oneFinger: Partial<PointerRecognizerOptions> = {
  minPointersToStart: 1,
  scaleCombinedThresholdPending: 0.01,
  rotationCombinedThresholdPending: 0.02,
};

/** Selects objects and moves them. The engine is asked for every input which gestures it may begin. */
export class SelectTool extends RecognizingTool {
  readonly wasmParentClassName = 'ZTSelectTool';
  /** Which pinch holds an object: two fingers on one object are one hand. */
  readonly #pinches = new Map<unknown, string>();

  /** A pinch that is dropped when the tool goes off says nothing more, and must not keep its object. */
  override willTurnOffOrSuspend(): void {
    super.willTurnOffOrSuspend();
    this.#pinches.clear();
  }

  protected makeRecognizers(): readonly InputProcessor[] {
    const transform = this.forward('transformAction');
    // The three tap recognizers exclude each other: triple goes before double, and double before
    // single. If the engine accepts both a single and a double tap, only the double one starts. It
    // may complete after one tap, and the shared handler then still calls `singleTapAction`,
    // because it goes by the count.
    const single = this.#tap(TapGestureRecognizer, 'SelectToolSingleTap', {
      shouldCreateGesture: (event) =>
        this.#accepts(Kind.SingleTap, event) &&
        !this.#accepts(Kind.TripleTap, event) &&
        !this.#accepts(Kind.DoubleTap, event),
    });
    const double = this.#tap(DoubleTapGestureRecognizer, 'SelectToolDoubleTap', {
      shouldCreateGesture: (event) => this.#accepts(Kind.DoubleTap, event) && !this.#accepts(Kind.TripleTap, event),
      minTapsToComplete: 1,
    });
    const triple = this.#tap(TripleTapGestureRecognizer, 'SelectToolTripleTap', {
      shouldCreateGesture: (event) => this.#accepts(Kind.TripleTap, event),
      minTapsToComplete: 1,
    });
    // Leaves out touch, which the pinches below handle: with `oneFinger` they can start from a
    // single pointer.
    const drag = new DragGestureRecognizer({
      gestureName: 'SelectToolDrag',
      supportedInputTypes: ['mouse', 'pen'],
      shouldCreateGesture: (event) => this.#accepts(Kind.Drag, event),
      maxSimultaneousGestures: 1,
      handler: transform,
    });
    const press = new PressGestureRecognizer({
      gestureName: 'SelectToolPress',
      shouldCreateGesture: (event) => this.#accepts(Kind.Press, event),
      maxSimultaneousGestures: 1,
      requiredButtonToStart: PointerButton.Main,
      captureOnStart: [drag],
      handler: this.forward('longPressAction'),
    });
    const general = new PinchGestureRecognizer({
      ...oneFinger,
      gestureName: 'SelectToolGeneralPinch',
      shouldCreateGesture: (event) => this.#accepts(Kind.GeneralPinch, event),
      maxSimultaneousGestures: 1,
      captureOnStart: [press],
      handler: transform,
    });
    // Up to 20 of these run side by side, each with an object of its own as its target. Once one
    // starts, it captures from the general pinch and the press, which would otherwise compete for
    // the same fingers.
    const individual = new PinchGestureRecognizer({
      ...oneFinger,
      gestureName: 'SelectToolIndividualPinch',
      shouldCreateGesture: (event) => this.#accepts(Kind.IndividualPinch, event),
      maxSimultaneousGestures: 20,
      targetIdentifier: (query) => this.#objectFor(query),
      requireIdentifiedTargetToStart: true,
      captureOnStart: [general, press],
      handler: (event) => this.#transformOne(event),
    });
    const wheel = new WheelGestureRecognizer({
      gestureName: 'SelectToolWheel',
      targetIdentifier: (query) => (this.#acceptsWheel(query) ? 'wheel' : undefined),
      cancelAllOnStart: [drag],
      handler: transform,
    });
    const secondary = this.#tap(TapGestureRecognizer, 'SelectToolSecondaryTap', {
      shouldCreateGesture: (event) => this.#accepts(Kind.SecondaryTap, event),
      requiredButtonToStart: PointerButton.Secondary,
      handler: this.#whenComplete('secondaryTapAction'),
    });
    const button = this.#tap(TapGestureRecognizer, 'SelectToolButtonTap', {
      shouldCreateGesture: (event) => this.#accepts(Kind.ButtonTap, event),
      handler: this.#whenComplete('buttonTapAction'),
    });
    const twoFinger = new TwoFingerTapGestureRecognizer({
      gestureName: 'SelectToolTwoFingerTap',
      shouldCreateGesture: (event) => this.#accepts(Kind.TwoFingerTap, event),
      maxSimultaneousGestures: 1,
      captureOnStart: [single, double, triple],
      handler: this.#whenComplete('twoFingerTapAction'),
    });
    const hover = new HoverGestureRecognizer({
      gestureName: 'SelectHover',
      // The engine's hover kind becomes the target, so moving onto something of another kind
      // changes the target.
      targetIdentifier: (query) =>
        this.callExtensionParentMethod<Enumeration>('hoverAction', toEngineGestureEvent(query))?.value,
      requireIdentifiedTargetToStart: true,
      handler: (event) => this.#showCursor(event),
    });
    return [drag, individual, general, wheel, single, double, triple, secondary, button, twoFinger, press, hover];
  }

  #tap<Recognizer>(
    Type: new (options: PointerRecognizerOptions) => Recognizer,
    gestureName: string,
    options: Partial<PointerRecognizerOptions>,
  ): Recognizer {
    // Acts on completion only. The action depends on the taps counted, not on which of the
    // recognizers reports them.
    const handler = (event: PointerGestureEvent) => {
      const action = event.phase === GestureEventPhase.complete ? tapActions[event.tapCount - 1] : undefined;
      if (action) this.callExtensionParentMethod(action, toEngineTapEvent(event));
    };
    const requiredButtonToStart = PointerButton.Main;
    // `options` comes last so that it can replace the defaults: the secondary tap brings its own
    // button and handler, the button tap just its handler.
    return new Type({ gestureName, maxSimultaneousGestures: 1, requiredButtonToStart, handler, ...options });
  }

  #whenComplete(action: string): (event: PointerGestureEvent) => void {
    return (event) => {
      if (event.phase === GestureEventPhase.complete) this.callExtensionParentMethod(action, toEngineTapEvent(event));
    };
  }

  #accepts(value: number, event: PointerEvent): boolean {
    // The guard goes first, so the engine isn't asked about input that the tool refuses anyway.
    return this.guard(event) && this.#asks(value, event);
  }

  #asks(value: number, input: PointerEvent | GestureTargetQuery): boolean {
    // The engine's half takes enumeration members as objects with a `value`. Anything but true,
    // undefined included, counts as a refusal.
    return this.callExtensionParentMethod('shouldGestureAcceptInput', { value }, toEnginePointerInput(input)) === true;
  }

  #acceptsWheel(query: GestureTargetQuery): boolean {
    // Control wins over Shift. Shift matters only while objects are active or selected; otherwise
    // the input is asked about as a plain wheel.
    if (query.ctrlKey) return this.#asks(Kind.ControlWheel, query);
    const turns = query.shiftKey && this.sdk.editor.hasActiveOrSelectedObjects;
    return this.#asks(turns ? Kind.ShiftWheel : Kind.Wheel, query);
  }

  #objectFor(query: GestureTargetQuery): unknown {
    const object = this.callExtensionParentMethod(
      'identifierForObjectTransformGesture',
      query.gestureId,
      toEnginePointerInput(query),
    );
    // While pinch A holds an object, a query from pinch B gets undefined and can't start there,
    // but A keeps getting its object. This relies on the engine giving an equal identifier for the
    // same object each time, because the map compares keys by identity.
    const holder = this.#pinches.get(object);
    return holder === undefined || holder === query.gestureId ? object : undefined;
  }

  #transformOne(event: PointerGestureEvent): void {
    const { gestureId, gestureTarget, phase } = event;
    // The claim is made before the engine hears of the start, and released only after it has
    // handled the final event. Without the release, no later pinch could take this object.
    if (phase === GestureEventPhase.start) this.#pinches.set(gestureTarget, gestureId);
    this.callExtensionParentMethod('individualTransformAction', gestureId, toEngineGestureEvent(event));
    if (event.final) this.#pinches.delete(gestureTarget);
  }

  #showCursor({ final, gestureTarget, pointersDown }: PointerGestureEvent): void {
    // Kind 0 is a valid target, so a plain truth test would lose it. Without a target, the index
    // -1 finds no cursor.
    const kind = isTarget(gestureTarget) ? Number(gestureTarget) : undefined;
    const cursor = kind === followingKind && pointersDown > 0 ? 'grabbing' : hoverCursors[kind ?? -1];
    this.sdk.cursor.internal.setSelectCursor(final ? undefined : cursor);
  }
}
