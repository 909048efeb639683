import { Emitter, type Remover } from '#common';

/** The host's half of the microphone: it asks the user for it, and opens and closes it. */
export interface MicrophoneHost {
  /** Nothing while the microphone is closed. */
  makeRecorder(): MediaRecorder | undefined;
}

/** The microphone as the engine has it. Whoever records follows it. */
export class Microphone {
  host: MicrophoneHost | undefined;
  #track: MediaStreamTrack | undefined;
  readonly #events = new Emitter<{ change: [] }>();

  /** Nothing while the microphone is closed. */
  get track(): MediaStreamTrack | undefined {
    return this.#track;
  }

  set track(track: MediaStreamTrack | undefined) {
    if (track === this.#track) return;
    this.#track = track;
    this.#events.emit('change');
  }

  subscribe(listener: () => void): Remover {
    return this.#events.on('change', listener);
  }
}
