import { DebounceMode, Debouncer } from '#common';
import type { Journal } from './journal.ts';

/** The note in the journal with the slide that was in view on each board, and maximum number of boards in it. */
const noteName = 'slides-in-view';
const maxBoards = 200;
/** Minimum time between two notes: a teacher may leaf quickly through a board. */
const noteInterval = 1_000;

type SlideInView = readonly [board: string, slide: string];

/** Remembers the slide in view of each board, for the next time when that opens. */
export class SlidesInView {
  readonly #journal: () => Journal;
  readonly #now: () => SlideInView | undefined;
  readonly #changes = new Debouncer(noteInterval, DebounceMode.LATEST);
  /** Slides that aren't noted yet, by board: another one may open before the interval is over. */
  readonly #waiting = new Map<string, string>();

  /** `now` returns the open board and its slide in view. */
  constructor(journal: () => Journal, now: () => SlideInView | undefined) {
    this.#journal = journal;
    this.#now = now;
  }

  changed(): void {
    const now = this.#now();
    if (!now) return;
    this.#waiting.set(...now);
    this.#changes.processEvent(() => void this.#note());
  }

  /** Notes at once what is still waiting. */
  flush(): void {
    this.#changes.flush();
  }

  /** The slide that was in view when a board was last open. */
  async of(board: string): Promise<string | undefined> {
    const waiting = this.#waiting.get(board);
    if (waiting !== undefined) return waiting;
    const places = await this.#journal()
      .note<readonly SlideInView[]>(noteName)
      .catch(() => undefined);
    return places?.find(([id]) => id === board)?.[1];
  }

  async #note(): Promise<void> {
    const noted = new Map(this.#waiting);
    this.#waiting.clear();
    try {
      await this.#journal().changeNote<readonly SlideInView[]>(noteName, (places = []) => {
        const others = places.filter(([id]) => !noted.has(id));
        return [...others, ...noted].slice(-maxBoards);
      });
    } catch (error) {
      console.warn('The slide in view can’t be noted:', error);
    }
  }
}
