import type { EmittedEvent, Gesture, GestureOwner } from './gesture.ts';
import type { GestureController } from './manager.ts';

/** Base class of everything that a manager owns. */
export abstract class GestureComponent {
  controller: GestureController | undefined;

  setController(controller: GestureController): void {
    this.controller = controller;
  }
}

export interface RecognizerOptions<Emitted> {
  /** Called synchronously with every event, while the input is being dispatched. */
  handler: (event: Emitted) => void;
  /** The `name` in the events. */
  gestureName: string;
  supportedEventTypes: readonly string[];
  /** Maximum number of pointers, or other inputs, at the same time. A gesture with two pointers counts as two. */
  maxSimultaneousGestures: number;
}

/** The handler, and any options that differ from the recognizer's defaults. */
export type OptionsOf<Options extends RecognizerOptions<never>> = Pick<Options, 'handler'> & Partial<Options>;

/** Turns accepted input into gestures, and passes their events to one handler. */
export abstract class GestureRecognizer<
    Input extends Event,
    Emitted extends EmittedEvent,
    Options extends RecognizerOptions<Emitted>,
    Member extends Gesture<Input, Emitted, Options>,
  >
  extends GestureComponent
  implements GestureOwner<Emitted>
{
  readonly handler: (event: Emitted) => void;
  readonly options: Options;
  /** By input id. Several ids can have the same gesture. */
  readonly activeGestures = new Map<unknown, Member>();
  readonly supportedEventTypes: ReadonlySet<string>;

  constructor(options: Options) {
    super();
    this.handler = options.handler;
    this.options = options;
    this.supportedEventTypes = new Set(options.supportedEventTypes);
  }

  abstract shouldProcess(event: Event): boolean;
  abstract isStartingInput(input: Input): boolean;
  abstract identifyInputEvent(input: Input): unknown;
  abstract gestureFactory(): Member;

  get manager(): GestureController | undefined {
    return this.controller;
  }

  get hasRecognizedGestures(): boolean {
    return this.activeGestures.size > 0;
  }

  processEvent(input: Input): void {
    if (this.shouldCreateGesture(input)) this.createGesture(input);
    else if (this.shouldUpdateGesture(input)) this.updateGesture(input);
  }

  emit(event: Emitted): void {
    this.handler(event);
  }

  shouldCreateGesture(input: Input): boolean {
    return (
      this.isStartingInput(input) &&
      !this.activeGestures.has(this.identifyInputEvent(input)) &&
      this.activeGestures.size < this.options.maxSimultaneousGestures
    );
  }

  shouldUpdateGesture(input: Input): boolean {
    return this.activeGestures.has(this.identifyInputEvent(input));
  }

  createGesture(input: Input): void {
    const gesture = this.gestureFactory();
    this.activeGestures.set(this.identifyInputEvent(input), gesture);
    gesture.init(input);
  }

  updateGesture(input: Input): void {
    this.activeGestures.get(this.identifyInputEvent(input))?.processEvent(input);
  }

  removeGesture(gesture: object): void {
    for (const [identity, each] of this.activeGestures) if (each === gesture) this.activeGestures.delete(identity);
  }

  /**
   * Removes the recognizer from its manager, and ends all gestures without an event. The recognizer can be added again.
   */
  destroy(): void {
    this.manager?.removeProcessor(this);
    for (const gesture of this.distinctGestures()) gesture.destroy();
    this.activeGestures.clear();
  }

  /** Returns a copy of the active gestures without duplicates, so that a gesture can end while the list is used. */
  protected distinctGestures(): ReadonlySet<Member> {
    return new Set(this.activeGestures.values());
  }
}

/** Merges options; later layers override earlier ones. Undefined options are ignored. */
export function mergeOptions<Options>(defaults: object, ...layers: readonly object[]): Options {
  const given = layers.flatMap((layer) => Object.entries(layer).filter(([, value]) => value !== undefined));
  return { ...defaults, ...Object.fromEntries(given) } as Options;
}
