import { createStore } from 'zustand/vanilla';
import { withTimeout } from '#common';
import { type Celebration, loadCelebration } from '../celebration/index.ts';
import type { Effects } from './host.ts';

/** A celebration that loads longer would come when the class does something else. */
const LOADING_TIMEOUT = 3000;

/** Celebrations that the page draws in a `CelebrationLayer`. */
export class PageEffects implements Effects {
  readonly shown = createStore<{ celebration?: Celebration }>(() => ({}));
  #loading: Promise<unknown> | undefined;
  #end: ReturnType<typeof setTimeout> | undefined;

  /**
   * Shows a celebration as soon as it has loaded. Its duration counts from then. Without a duration, the celebration is
   * shown until it is stopped.
   */
  celebrate(celebration: Celebration, milliseconds?: number): void {
    this.stop();
    const loading = withTimeout(loadCelebration(celebration), LOADING_TIMEOUT, 'It loads too slowly');
    this.#loading = loading;
    loading.then(
      () => {
        if (this.#loading !== loading) return;
        this.shown.setState({ celebration });
        if (milliseconds !== undefined) this.#end = setTimeout(() => this.stop(), milliseconds);
      },
      (error) => console.error(`The celebration "${celebration}" can't be shown`, error),
    );
  }

  stop(): void {
    this.#loading = undefined;
    clearTimeout(this.#end);
    this.shown.setState({ celebration: undefined });
  }
}
