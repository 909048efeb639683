import type { EmittedEvent, Gesture, GestureOwner } from './gesture.ts';
import type { GestureController } from './manager.ts';

/** Whatever a manager owns. */
export abstract class GestureComponent {
  controller: GestureController | undefined;

  setController(controller: GestureController): void {
    this.controller = controller;
  }
}

export interface RecognizerOptions<Emitted> {
  /** Receives every emitted event, while the input that caused it is being dispatched. */
  handler: (event: Emitted) => void;
  /** The `name` of emitted events. */
  gestureName: string;
  supportedEventTypes: readonly string[];
  /** The most input identities tracked at once: a gesture of two pointers counts twice. */
  maxSimultaneousGestures: number;
}

/** What a caller gives: its handler, and whichever options differ from the recognizer's own. */
export type OptionsOf<Options extends RecognizerOptions<never>> = Pick<Options, 'handler'> & Partial<Options>;

/** Turns the input that it accepts into gestures, and hands their events to one handler. */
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
  /** By input identity; several may lead to one gesture. */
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

  /** Leaves the manager and ends every gesture without a word. The recognizer may be added again. */
  destroy(): void {
    this.manager?.removeProcessor(this);
    for (const gesture of this.distinctGestures()) gesture.destroy();
    this.activeGestures.clear();
  }

  /** Each active gesture once, as they are now: ending one while walking the list is safe. */
  protected distinctGestures(): ReadonlySet<Member> {
    return new Set(this.activeGestures.values());
  }
}

/** Lays a caller's options over the preset's, and those over the defaults. An option given as undefined is not given. */
export function mergeOptions<Options>(defaults: object, ...layers: readonly object[]): Options {
  const given = layers.flatMap((layer) => Object.entries(layer).filter(([, value]) => value !== undefined));
  return { ...defaults, ...Object.fromEntries(given) } as Options;
}
