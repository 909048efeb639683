import { Gesture } from './gesture.ts';
import { completesChord, type HotkeyChord, KeyGroup, normalizedKey } from './keys.ts';
import { resetEventType } from './listeners.ts';
import { GestureRecognizer, mergeOptions, type OptionsOf, type RecognizerOptions } from './recognizer.ts';
import { GestureEventPhase } from './vocabulary.ts';

/** The events of hotkey gestures. */
export interface KeyboardGestureEvent {
  gestureId: string;
  name: string;
  /** The same array that the recognizer was given, so it can be compared with `===`. */
  hotkey: HotkeyChord;
  /** The values of all pressed keys, in the order in which they were pressed. */
  pressedKeys: readonly string[];
  phase: GestureEventPhase;
  timeStamp: number;
  totalTime: number;
  deltaTime: number;
  ctrlKey: boolean;
  altKey: boolean;
  metaKey: boolean;
  shiftKey: boolean;
  triggeringCode: string;
  triggeringKey: string;
  normalizedKey: string;
  repeat: boolean;
  location: number;
  /** Prevents the browser's default action for this key. */
  preventDefault: () => void;
  final?: boolean;
}

export interface KeyboardGestureOptions extends RecognizerOptions<KeyboardGestureEvent> {
  /** After this time without a key event, pressed keys count as released. */
  autoCompleteTimeout: number;
  hotkeys: readonly HotkeyChord[];
  shouldAcceptInput: (event: KeyboardEvent) => boolean;
}

export type KeyboardRecognizerOptions = OptionsOf<KeyboardGestureOptions>;

const defaults: Omit<KeyboardGestureOptions, 'handler'> = {
  gestureName: 'keyboard',
  supportedEventTypes: ['keydown', 'keyup', resetEventType],
  maxSimultaneousGestures: 100,
  autoCompleteTimeout: 10_000,
  hotkeys: [[KeyGroup.AnyKey]],
  shouldAcceptInput: () => true,
};

/** Starts a gesture for every chord that a key press completes. Releasing that key ends it. */
export class KeyboardGestureRecognizer extends GestureRecognizer<
  KeyboardEvent,
  KeyboardGestureEvent,
  KeyboardGestureOptions,
  HotkeyGesture
> {
  readonly shouldAcceptInput: (event: KeyboardEvent) => boolean;
  /** The values of all pressed keys, in the order in which they were pressed. */
  readonly activeKeys = new Set<string>();
  activeTimeout: ReturnType<typeof setTimeout> | undefined;
  /**
   * The value that each physical key had when it was pressed. If Shift is released first, the key's own release has
   * another value.
   */
  readonly #valuesByCode = new Map<string, string>();

  constructor(options: KeyboardRecognizerOptions) {
    super(mergeOptions<KeyboardGestureOptions>(defaults, options));
    this.shouldAcceptInput = this.options.shouldAcceptInput;
  }

  shouldProcess(event: Event): boolean {
    return (
      this.manager !== undefined &&
      this.supportedEventTypes.has(event.type) &&
      this.shouldAcceptInput(event as KeyboardEvent)
    );
  }

  override processEvent(event: KeyboardEvent): void {
    this.resetAutoCompletionTimeout();
    this.updateActiveKeys(event);
    if (this.shouldCreateGesture(event)) this.createGesturesForMatchingHotkeys(event);
    else this.updateAnyGestureMatchingKey(event);
  }

  isStartingInput(event: KeyboardEvent): boolean {
    return event.type === 'keydown' && !event.repeat;
  }

  /** Gestures are stored under their own ids, not under this one, so that a key can have several. */
  identifyInputEvent(event: KeyboardEvent): string {
    return event.key;
  }

  gestureFactory(): HotkeyGesture {
    return new HotkeyGesture(this, this.options);
  }

  resetAutoCompletionTimeout(): void {
    clearTimeout(this.activeTimeout);
    this.activeTimeout = setTimeout(() => {
      this.#forgetKeys();
      for (const gesture of this.distinctGestures()) gesture.complete();
    }, this.options.autoCompleteTimeout);
  }

  updateActiveKeys(event: KeyboardEvent): void {
    const { type, key, code, repeat } = event;
    const pressedAs = this.#valuesByCode.get(code);
    if (type === 'keydown') {
      if (repeat && pressedAs !== undefined) return;
      if (pressedAs !== undefined && pressedAs !== key) this.activeKeys.delete(pressedAs);
      this.activeKeys.add(key);
      if (code) this.#valuesByCode.set(code, key);
    } else if (type === 'keyup') {
      this.activeKeys.delete(key);
      if (pressedAs !== undefined) this.activeKeys.delete(pressedAs);
      this.#valuesByCode.delete(code);
    } else {
      this.#forgetKeys();
      for (const gesture of this.distinctGestures()) gesture.cancel();
    }
  }

  createGesturesForMatchingHotkeys(event: KeyboardEvent): void {
    const keys = [...this.activeKeys];
    for (const hotkey of this.options.hotkeys) {
      // Checked again for each hotkey, because a handler may have reset the keys or removed this recognizer.
      if (!completesChord(hotkey, event.key, this.activeKeys)) continue;
      const gesture = this.gestureFactory();
      this.activeGestures.set(gesture.id, gesture);
      gesture.initWithKeys(event, hotkey, keys);
    }
  }

  updateAnyGestureMatchingKey(event: KeyboardEvent): void {
    const keys = [...this.activeKeys];
    for (const gesture of this.distinctGestures()) {
      if (gesture.isTriggeredBy(event)) gesture.processWithKeys(event, keys);
    }
  }

  override destroy(): void {
    clearTimeout(this.activeTimeout);
    this.#forgetKeys();
    super.destroy();
  }

  #forgetKeys(): void {
    this.activeKeys.clear();
    this.#valuesByCode.clear();
  }
}

/** One chord, from the press that completes it to the release of that key. It is never pending. */
export class HotkeyGesture extends Gesture<KeyboardEvent, KeyboardGestureEvent, KeyboardGestureOptions> {
  hotkey: HotkeyChord = [];
  pressedKeys: readonly string[] = [];
  triggeringKey = '';

  initWithKeys(event: KeyboardEvent, hotkey: HotkeyChord, pressedKeys: readonly string[]): void {
    this.triggeringKey = event.key;
    this.pressedKeys = pressedKeys;
    this.hotkey = hotkey;
    const parsed = this.parseInputEvent(event);
    this.initialEvent = parsed;
    this.previousEvent = parsed;
    this.start(parsed);
  }

  /**
   * Whether an event belongs to the key that started this gesture. Compares the physical key, too, because Shift
   * changes the value.
   */
  isTriggeredBy(event: KeyboardEvent): boolean {
    return this.triggeringKey === event.key || (event.code !== '' && event.code === this.initialEvent?.triggeringCode);
  }

  processWithKeys(event: KeyboardEvent, pressedKeys: readonly string[]): void {
    this.pressedKeys = pressedKeys;
    this.processEvent(event);
  }

  processEvent(event: KeyboardEvent): void {
    if (this.hasEnded) return;
    const parsed = this.parseInputEvent(event);
    if (parsed.phase === GestureEventPhase.start) this.start(parsed);
    else if (parsed.phase === GestureEventPhase.update) this.emit(parsed);
    else if (parsed.phase === GestureEventPhase.complete) this.complete(parsed);
    else this.cancel(parsed);
  }

  parseGestureEventPhaseFromInput({ type, repeat }: KeyboardEvent): GestureEventPhase {
    if (type === 'keydown') return repeat ? GestureEventPhase.update : GestureEventPhase.start;
    return type === 'keyup' ? GestureEventPhase.complete : GestureEventPhase.cancel;
  }

  parseInputEvent(event: KeyboardEvent): KeyboardGestureEvent {
    const { timeStamp } = event;
    return {
      gestureId: this.id,
      name: this.options.gestureName,
      hotkey: this.hotkey,
      pressedKeys: this.pressedKeys,
      phase: this.parseGestureEventPhaseFromInput(event),
      timeStamp,
      totalTime: this.initialEvent ? timeStamp - this.initialEvent.timeStamp : 0,
      deltaTime: this.previousEvent ? timeStamp - this.previousEvent.timeStamp : 0,
      ctrlKey: event.ctrlKey,
      altKey: event.altKey,
      metaKey: event.metaKey,
      shiftKey: event.shiftKey,
      triggeringCode: event.code,
      triggeringKey: event.key,
      normalizedKey: normalizedKey(event.key, event.code),
      repeat: event.repeat,
      location: event.location,
      preventDefault: () => event.preventDefault(),
    };
  }
}
