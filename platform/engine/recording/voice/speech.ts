import { toBase64 } from '#common';
import type { BoardFiles } from '../../file/board-files.ts';
import type { Change, SpokenPiece } from '../../records/index.ts';
import type { Take } from '../take.ts';
import { joinPieces, removePieces, voiceType } from './join-pieces.ts';

/** Length of a piece. Each is saved at once, so no more than this is lost if the page is killed. */
const pieceLength = 500;

export interface SpeechOptions {
  /** Id of the recording. */
  readonly id: string;
  readonly take: Take;
  readonly files: BoardFiles;
  readonly framesPerSecond: number;
  /** The current frame of the recording. */
  frame(): number;
  run(changes: readonly Change[]): void;
  failed(error: unknown): void;
}

/** Records the microphone until it is muted. The result becomes one file on the board. */
export class Speech {
  readonly #options: SpeechOptions;
  readonly #recorder: MediaRecorder;
  readonly #sound = crypto.randomUUID();
  readonly #pieces: Uint8Array<ArrayBuffer>[] = [];
  readonly #keys: string[] = [];
  readonly #ended: Promise<void>;
  /** Keeps the pieces in order, however long the browser takes to return their bytes. */
  #last: Promise<void> = Promise.resolve();
  #first: number;

  constructor(recorder: MediaRecorder, options: SpeechOptions) {
    this.#options = options;
    this.#recorder = recorder;
    this.#first = options.frame();
    recorder.addEventListener('start', () => {
      this.#first = options.frame();
    });
    recorder.addEventListener('dataavailable', ({ data }) => {
      this.#last = this.#last.then(() => this.#keep(data)).catch(options.failed);
    });
    this.#ended = new Promise((resolve) => {
      recorder.addEventListener('stop', () => resolve(), { once: true });
    });
    recorder.start(pieceLength);
  }

  /** Resolves once the file is part of the recording. */
  async end(): Promise<void> {
    const { id, take, files, framesPerSecond, run } = this.#options;
    // If the microphone was unplugged, the recorder has stopped already.
    if (this.#recorder.state !== 'inactive') this.#recorder.stop();
    await this.#ended;
    await this.#last;
    const spoken = await joinPieces(this.#pieces);
    if (!spoken) {
      run(removePieces(id, this.#keys));
      return;
    }
    const file = await files.add(spoken.bytes, 'voice.webm', voiceType);
    const sounds = take.soundsBetween(
      this.#first,
      this.#first + Math.round(spoken.duration * framesPerSecond),
      file.id,
    );
    run([
      { type: 'put', record: file },
      ...sounds.map((value, index): Change => {
        return { type: 'entry', id, field: 'sounds', key: index === 0 ? this.#sound : crypto.randomUUID(), value };
      }),
      ...removePieces(id, this.#keys),
    ]);
  }

  async #keep(data: Blob): Promise<void> {
    if (data.size === 0) return;
    const { id, take, run } = this.#options;
    const bytes = new Uint8Array(await data.arrayBuffer());
    const key = `${this.#sound.slice(0, 8)}-${String(this.#pieces.length).padStart(6, '0')}`;
    this.#pieces.push(bytes);
    this.#keys.push(key);
    const value: SpokenPiece = { sound: this.#sound, frame: take.sourceAt(this.#first), data: toBase64(bytes) };
    run([{ type: 'entry', id, field: 'speech', key, value }]);
  }
}
