import { createStore } from 'zustand/vanilla';
import type { Celebration } from '../celebration/index.ts';
import type { Effects } from './host.ts';

/** Celebrations that the page draws in a `CelebrationLayer`. */
export class PageEffects implements Effects {
  readonly shown = createStore<{ celebration?: Celebration }>(() => ({}));
  #end: ReturnType<typeof setTimeout> | undefined;

  /** Without a duration, the celebration is shown until it is stopped. */
  celebrate(celebration: Celebration, milliseconds?: number): void {
    clearTimeout(this.#end);
    this.shown.setState({ celebration });
    if (milliseconds !== undefined) this.#end = setTimeout(() => this.stop(), milliseconds);
  }

  stop(): void {
    clearTimeout(this.#end);
    this.shown.setState({ celebration: undefined });
  }
}
