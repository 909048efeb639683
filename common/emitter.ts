export type Listener<Args extends readonly unknown[]> = (...args: Args) => void;

/** Removes a listener. Calling it twice is harmless. */
export type Remover = () => void;

/** The part of an `Emitter` for listeners, without `emit`. */
export interface Source<Events> {
  on<Name extends keyof Events>(name: Name, listener: Listener<ArgumentsOf<Events, Name>>): Remover;
  once<Name extends keyof Events>(name: Name, listener: Listener<ArgumentsOf<Events, Name>>): Remover;
  off<Name extends keyof Events>(name: Name, listener: Listener<ArgumentsOf<Events, Name>>): void;
}

/**
 * The suite's event emitter. Listeners are called in the order in which they were added. If one throws, the error is
 * logged and the others are still called.
 */
export class Emitter<Events> implements Source<Events> {
  readonly #listeners = new Map<keyof Events, Entry[]>();
  readonly #complaint: (name: string) => string;

  /** `complaint`: the log text before a listener's error. */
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
