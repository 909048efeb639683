import type { Player, PlayerEvents, PlayerProblem } from './player.ts';

/** A sound in the page's audio player. Its methods take the id that `play` returned. */
export interface Howl {
  play(id?: number): number;
  pause(id?: number): unknown;
  seek(id?: number): unknown;
  seek(time: number, id?: number): unknown;
  volume(volume: number): unknown;
  rate(rate: number): unknown;
  loop(isLooping: boolean): unknown;
  playing(id?: number): boolean;
  duration(): number;
  unload(): unknown;
}

/** The class of sounds in the page's audio player. */
export type HowlClass = new (options: {
  src: string;
  format: string;
  html5: boolean;
  onload: () => void;
  onend: () => void;
  onseek: () => void;
  onloaderror: (id: number, error: unknown) => void;
  onplayerror: (id: number, error: unknown) => void;
}) => Howl;

/** How often a playing sound reports its position. */
const interval = 250;

/** Plays a sound with the page's audio player. */
export class SoundPlayer implements Player {
  readonly picture = undefined;
  readonly #address: string;
  readonly #howl: Howl;
  readonly #events: PlayerEvents;
  /** The audio player's id of the sound. Undefined before it is first played. */
  #id: number | undefined;
  #isPlaying = false;
  #problem: PlayerProblem | undefined;
  #time = 0;
  #volume = 1;
  #rate = 1;
  #isLooping = false;
  #timer: ReturnType<typeof setInterval> | undefined;

  constructor(Howl: HowlClass, file: Blob, events: PlayerEvents) {
    this.#events = events;
    // Browsers detect the real format; the audio player only needs a type that it knows.
    this.#address = URL.createObjectURL(new Blob([file], { type: 'audio/mp3' }));
    const failed = (_: number, error: unknown) => {
      console.warn('A sound can’t be played:', error);
      this.#problem = 'unplayable';
      this.#rest();
      events.changed();
    };
    this.#howl = new Howl({
      src: this.#address,
      format: 'mp3',
      // Stream the file: decoding a long sound at once could take gigabytes.
      html5: true,
      onload: () => events.changed(),
      onseek: () => events.changed(),
      onend: () => this.#end(),
      onloaderror: failed,
      onplayerror: failed,
    });
  }

  get isPlaying(): boolean {
    return this.#isPlaying;
  }

  get duration(): number {
    const duration = this.#howl.duration();
    return Number.isFinite(duration) ? duration : 0;
  }

  get time(): number {
    const time = this.#id === undefined ? undefined : this.#howl.seek(this.#id);
    if (typeof time === 'number' && this.#isPlaying) this.#time = time;
    return this.#time;
  }

  set time(time: number) {
    this.#time = time;
    if (this.#id !== undefined) this.#howl.seek(time, this.#id);
    this.#events.changed();
  }

  get volume(): number {
    return this.#volume;
  }

  set volume(volume: number) {
    this.#volume = volume;
    this.#howl.volume(volume);
  }

  get rate(): number {
    return this.#rate;
  }

  set rate(rate: number) {
    this.#rate = rate;
    this.#howl.rate(rate);
  }

  get isLooping(): boolean {
    return this.#isLooping;
  }

  set isLooping(isLooping: boolean) {
    this.#isLooping = isLooping;
    this.#howl.loop(isLooping);
  }

  get problem(): PlayerProblem | undefined {
    return this.#problem;
  }

  play(): void {
    if (this.#isPlaying) return;
    this.#isPlaying = true;
    this.#id = this.#howl.play(this.#id);
    this.#howl.seek(this.#time, this.#id);
    this.#timer = setInterval(() => this.#events.changed(), interval);
  }

  pause(): void {
    if (!this.#isPlaying) return;
    // Must be read before the sound pauses.
    this.#time = this.time;
    this.#rest();
    this.#howl.pause(this.#id);
  }

  release(): void {
    this.#rest();
    this.#howl.unload();
    URL.revokeObjectURL(this.#address);
  }

  #end(): void {
    if (this.#isLooping) return;
    this.#time = this.duration;
    this.#rest();
    this.#events.ended();
  }

  #rest(): void {
    this.#isPlaying = false;
    clearInterval(this.#timer);
  }
}
