import { eachPicture, release } from './element.ts';
import type { Player, PlayerEvents, PlayerProblem } from './player.ts';

/** Plays a video in an element outside the page. The board draws its frames. */
export class FilmPlayer implements Player {
  readonly #element: HTMLVideoElement;
  readonly #events: PlayerEvents;
  readonly #listeners = new AbortController();
  #volume = 1;
  #problem: PlayerProblem | undefined;

  constructor(element: HTMLVideoElement, events: PlayerEvents) {
    this.#element = element;
    this.#events = events;
    const { signal } = this.#listeners;
    for (const type of ['loadedmetadata', 'timeupdate'])
      element.addEventListener(type, () => events.changed(), { signal });
    for (const type of ['loadeddata', 'seeked']) element.addEventListener(type, () => events.painted(), { signal });
    element.addEventListener('ended', () => events.ended(), { signal });
    element.addEventListener('error', () => this.#fail(element.error), { signal });
    eachPicture(element, signal, () => events.painted());
  }

  get isPlaying(): boolean {
    return !this.#element.paused && !this.#element.ended;
  }

  get duration(): number {
    return Number.isFinite(this.#element.duration) ? this.#element.duration : 0;
  }

  get time(): number {
    return this.#element.currentTime;
  }

  set time(time: number) {
    this.#element.currentTime = time;
  }

  get volume(): number {
    return this.#volume;
  }

  set volume(volume: number) {
    this.#volume = volume;
    this.#element.volume = volume;
  }

  get rate(): number {
    return this.#element.playbackRate;
  }

  set rate(rate: number) {
    this.#element.playbackRate = rate;
  }

  get isLooping(): boolean {
    return this.#element.loop;
  }

  set isLooping(isLooping: boolean) {
    this.#element.loop = isLooping;
  }

  get picture(): HTMLVideoElement | undefined {
    return this.#element.readyState >= HTMLMediaElement.HAVE_CURRENT_DATA ? this.#element : undefined;
  }

  get problem(): PlayerProblem | undefined {
    return this.#problem;
  }

  play(): void {
    this.#element.muted = false;
    this.#element.play().catch((error) => {
      // Pausing right after `play` aborts it, which is no failure.
      if (!this.#listeners.signal.aborted && (error as Error).name !== 'AbortError') this.#fail(error);
    });
  }

  pause(): void {
    this.#element.pause();
  }

  release(): void {
    this.#listeners.abort();
    release(this.#element);
  }

  #fail(error: unknown): void {
    console.warn('A film can’t be played:', error);
    this.#problem = 'unplayable';
    this.#events.changed();
  }
}
