import type { GestureController } from './manager.ts';
import { GestureEventPhase, GesturePhase } from './vocabulary.ts';

/** The fields that the events of all gestures share. */
export interface EmittedEvent {
  phase: GestureEventPhase;
  final?: boolean;
}

/** The recognizer, as its gestures see it. */
export interface GestureOwner<Emitted> {
  readonly manager: GestureController | undefined;
  emit(event: Emitted): void;
  removeGesture(gesture: object): void;
}

/**
 * One gesture, from its first input to its last. It emits nothing while it is pending. Once started, it ends with
 * exactly one final event, unless it is destroyed, which emits nothing.
 */
export abstract class Gesture<Input, Emitted extends EmittedEvent, Options> {
  readonly id: string = crypto.randomUUID();
  readonly createdTime = Date.now();
  phase: GesturePhase = GesturePhase.pending;
  recognizer: GestureOwner<Emitted> | undefined;
  readonly options: Options;
  /** The event from which totals are counted. */
  initialEvent: Emitted | undefined;
  previousEvent: Emitted | undefined;
  /** Events that wait while the gesture is pending. */
  eventCache: Emitted[] = [];

  constructor(recognizer: GestureOwner<Emitted>, options: Options) {
    this.recognizer = recognizer;
    this.options = options;
  }

  abstract processEvent(input: Input): void;
  abstract parseInputEvent(input: Input): Emitted;

  get isPending(): boolean {
    return this.phase === GesturePhase.pending;
  }

  get isStarted(): boolean {
    return this.phase === GesturePhase.started;
  }

  get isCompleted(): boolean {
    return this.phase === GesturePhase.completed;
  }

  get isCanceled(): boolean {
    return this.phase === GesturePhase.canceled;
  }

  get hasEnded(): boolean {
    return this.isCompleted || this.isCanceled;
  }

  init(input: Input): void {
    const event = this.parseInputEvent(input);
    this.initialEvent = event;
    this.previousEvent = event;
    this.eventCache = [event];
  }

  start(event: Emitted): void {
    this.phase = GesturePhase.started;
    const held = this.eventCache;
    this.eventCache = [];
    for (const each of held) this.emit(each);
    this.emit(event);
  }

  complete(event?: Emitted): void {
    this.#end(GesturePhase.completed, GestureEventPhase.complete, event);
  }

  cancel(event?: Emitted): void {
    this.#end(GesturePhase.canceled, GestureEventPhase.cancel, event);
  }

  emit(event: Emitted): void {
    this.recognizer?.emit(event);
  }

  /** Ends the gesture without an event, and releases its input. */
  destroy(): void {
    if (!this.hasEnded) this.phase = GesturePhase.canceled;
    this.recognizer?.removeGesture(this);
    this.recognizer = undefined;
    this.eventCache = [];
  }

  /**
   * Changes the phase first, so that a handler that ends the gesture during its final event doesn't get another one.
   */
  #end(phase: GesturePhase, last: GestureEventPhase, event = this.previousEvent): void {
    if (this.hasEnded) return;
    const heard = this.isStarted;
    this.phase = phase;
    try {
      if (heard) this.emit({ ...event, phase: last, final: true } as Emitted);
    } finally {
      this.destroy();
    }
  }
}
