import { createStore, type StoreApi } from 'zustand/vanilla';

/** How long a result stays before the page may be replaced: as long as the effects at the end of a countdown. */
const SETTLING_TIME = 5000;

/** The part of an app's state that tells whether something runs on its page. */
export interface Activity {
  /** False while a countdown runs or is paused, for example. */
  readonly isAtRest: boolean;
}

/** Knows when a page may be left or replaced without an interruption of what the class is looking at. */
export class PageRest {
  readonly store = createStore<Activity>(() => ({ isAtRest: true }));
  #settling: ReturnType<typeof setTimeout> | undefined;

  /** Follows the state of the page's app. */
  follow(app: Pick<StoreApi<Activity>, 'subscribe'>): void {
    app.subscribe(({ isAtRest }, before) => {
      if (isAtRest === before.isAtRest) return;
      clearTimeout(this.#settling);
      if (isAtRest) this.#settling = setTimeout(() => this.store.setState({ isAtRest }), SETTLING_TIME);
      else this.store.setState({ isAtRest });
    });
  }

  /** Resolves as soon as the page is at rest. */
  readonly reached = (): Promise<void> =>
    new Promise((resolve) => {
      if (this.store.getState().isAtRest) return resolve();
      const stop = this.store.subscribe(({ isAtRest }) => {
        if (!isAtRest) return;
        stop();
        resolve();
      });
    });
}
