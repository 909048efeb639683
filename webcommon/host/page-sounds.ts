import type { PlayOptions, Sounds } from './host.ts';

/** Plays the sound files of the app's own folder in the page. */
export class PageSounds implements Sounds {
  readonly #players = new Map<string, HTMLAudioElement>();
  /** Stop the listeners that pause a playing sound. */
  readonly #listening = new Map<string, AbortController>();

  load(names: readonly string[]): void {
    for (const name of names) {
      if (this.#players.has(name)) continue;
      const player = new Audio(new URL(`assets/sounds/${name}.mp3`, document.baseURI).href);
      player.preload = 'auto';
      this.#players.set(name, player);
    }
  }

  play(name: string, { resume = false, loop = false, onEnded, pausedByInputExcept }: PlayOptions = {}): void {
    const player = this.#players.get(name);
    if (!player) return;
    this.#stopListening(name);
    const listening = new AbortController();
    this.#listening.set(name, listening);
    player.loop = loop;
    if (!resume) player.currentTime = 0;
    if (onEnded) player.addEventListener('ended', onEnded, { signal: listening.signal, once: true });
    if (pausedByInputExcept) this.#pauseOnInput(name, pausedByInputExcept, listening.signal);
    player.play().catch((error) => {
      // Pausing a sound before it has started causes this error.
      if (error.name !== 'AbortError') console.error(`The sound "${name}" can't be played`, error);
    });
  }

  pause(name: string): void {
    this.#stopListening(name);
    this.#players.get(name)?.pause();
  }

  #pauseOnInput(name: string, except: readonly string[], signal: AbortSignal): void {
    const start = performance.now();
    // Ignore the click that started the sound, which still bubbles through the page.
    const isLater = (event: Event) => event.timeStamp > start;
    document.addEventListener('click', (event) => isLater(event) && this.pause(name), { signal });
    document.addEventListener('keyup', (event) => !except.includes(event.key) && this.pause(name), { signal });
  }

  #stopListening(name: string): void {
    this.#listening.get(name)?.abort();
    this.#listening.delete(name);
  }
}
