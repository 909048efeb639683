import type { GestureController } from './manager.ts';
import { GestureEventPhase, GesturePhase } from './vocabulary.ts';

/** What every emitted record tells, of whichever kind its gesture is. */
export interface EmittedEvent {
  phase: GestureEventPhase;
  final?: boolean;
}

/** What a gesture knows of its recognizer. */
export interface GestureOwner<Emitted> {
  readonly manager: GestureController | undefined;
  emit(event: Emitted): void;
  removeGesture(gesture: object): void;
}

/**
 * One gesture from its first input to its last. It says nothing while pending; once started it ends with exactly one
 * final event, unless it is destroyed, which is silent.
 */
export abstract class Gesture<Input, Emitted extends EmittedEvent, Options> {
  readonly id: string = crypto.randomUUID();
  readonly createdTime = Date.now();
  phase: GesturePhase = GesturePhase.pending;
  recognizer: GestureOwner<Emitted> | undefined;
  readonly options: Options;
  /** The baseline that totals count from. */
  initialEvent: Emitted | undefined;
  previousEvent: Emitted | undefined;
  /** Events held back while pending. */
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

  /** Ends the gesture without a word and frees its input. */
  destroy(): void {
    if (!this.hasEnded) this.phase = GesturePhase.canceled;
    this.recognizer?.removeGesture(this);
    this.recognizer = undefined;
    this.eventCache = [];
  }

  /** The phase changes first: a handler that ends the gesture from within its final event must not be told again. */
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
