/** What happened, by name, and the arguments that its listeners get. */
export type EventMap = Record<string, readonly unknown[]>;

export type Listener<Args extends readonly unknown[]> = (...args: Args) => void;

/** Takes a listener away again; harmless when called twice. */
export type Remover = () => void;

/** The listening half of an `Emitter`: what an owner shows to outsiders. */
export interface Source<Events> {
  on<Name extends keyof Events>(name: Name, listener: Listener<ArgumentsOf<Events, Name>>): Remover;
  once<Name extends keyof Events>(name: Name, listener: Listener<ArgumentsOf<Events, Name>>): Remover;
  off<Name extends keyof Events>(name: Name, listener: Listener<ArgumentsOf<Events, Name>>): void;
}

/**
 * The one event emitter of the suite: named events, listeners called in the order in which they came. One that fails is
 * logged and never silences the next.
 */
export class Emitter<Events> implements Source<Events> {
  readonly #listeners = new Map<keyof Events, Entry[]>();
  readonly #complaint: (name: string) => string;

  /** The complaint is what the log says before the error of a listener. */
  constructor(complaint = (name: string) => `A listener of "${name}" failed:`) {
    this.#complaint = complaint;
  }

  on<Name extends keyof Events>(name: Name, listener: Listener<ArgumentsOf<Events, Name>>): Remover {
    return this.#add(name, listener as Entry['listener'], false);
  }

  once<Name extends keyof Events>(name: Name, listener: Listener<ArgumentsOf<Events, Name>>): Remover {
    return this.#add(name, listener as Entry['listener'], true);
  }

  off<Name extends keyof Events>(name: Name, listener: Listener<ArgumentsOf<Events, Name>>): void {
    const entry = this.#listeners.get(name)?.find((candidate) => candidate.listener === listener);
    if (entry) this.#remove(name, entry);
  }

  emit<Name extends keyof Events>(name: Name, ...args: ArgumentsOf<Events, Name>): void {
    for (const entry of [...(this.#listeners.get(name) ?? [])]) {
      if (entry.once) this.#remove(name, entry);
      try {
        entry.listener(...args);
      } catch (error) {
        console.error(this.#complaint(String(name)), error);
      }
    }
  }

  listenerCount(name: keyof Events): number {
    return this.#listeners.get(name)?.length ?? 0;
  }

  removeAllListeners(): void {
    this.#listeners.clear();
  }

  #add(name: keyof Events, listener: Entry['listener'], once: boolean): Remover {
    const entry = { listener, once };
    this.#listeners.set(name, [...(this.#listeners.get(name) ?? []), entry]);
    return () => this.#remove(name, entry);
  }

  #remove(name: keyof Events, entry: Entry): void {
    this.#listeners.set(
      name,
      (this.#listeners.get(name) ?? []).filter((other) => other !== entry),
    );
  }
}

type ArgumentsOf<Events, Name extends keyof Events> = Events[Name] extends readonly unknown[] ? Events[Name] : never;

interface Entry {
  listener: (...args: readonly unknown[]) => void;
  once: boolean;
}
