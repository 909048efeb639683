import { Emitter, type Remover } from '#common';

/** The host's part of the microphone: it asks the user for permission, and opens and closes it. */
export interface MicrophoneHost {
  /** Undefined while the microphone is closed. */
  makeRecorder(): MediaRecorder | undefined;
}

/** The microphone as the engine sees it. Recordings subscribe to its changes. */
export class Microphone {
  host: MicrophoneHost | undefined;
  #track: MediaStreamTrack | undefined;
  readonly #events = new Emitter<{ change: [] }>();

  /** Undefined while the microphone is closed. */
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
