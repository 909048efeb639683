import { DebounceMode, Debouncer } from '#common';
import type { Journal } from './journal.ts';

/** The note in the journal with the slide that was in view on each board, and maximum number of boards in it. */
const noteName = 'slides-in-view';
const maxBoards = 200;
/** Minimum time between two notes: a teacher may leaf quickly through a board. */
const noteInterval = 1_000;

type Place = readonly [board: string, slide: string];

/** Remembers the slide in view of each board, for the next time when that opens. */
export class SlidesInView {
  readonly #journal: () => Journal;
  readonly #now: () => Place | undefined;
  readonly #changes = new Debouncer(noteInterval, DebounceMode.LATEST);

  /** `now` returns the open board and its slide in view. */
  constructor(journal: () => Journal, now: () => Place | undefined) {
    this.#journal = journal;
    this.#now = now;
  }

  changed(): void {
    this.#changes.processEvent(() => void this.#note());
  }

  /** Notes at once what is still waiting. */
  flush(): void {
    this.#changes.flush();
  }

  /** The slide that was in view when a board was last open. */
  async of(board: string): Promise<string | undefined> {
    const places = await this.#read().catch(() => []);
    return places.find(([id]) => id === board)?.[1];
  }

  async #note(): Promise<void> {
    const now = this.#now();
    if (!now) return;
    try {
      const others = (await this.#read()).filter(([id]) => id !== now[0]);
      await this.#journal().setNote(noteName, [...others, now].slice(-maxBoards));
    } catch (error) {
      console.warn('The slide in view can’t be noted:', error);
    }
  }

  async #read(): Promise<readonly Place[]> {
    return (await this.#journal().note<Place[]>(noteName)) ?? [];
  }
}
