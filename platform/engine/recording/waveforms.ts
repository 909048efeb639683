import type { BoardFiles } from '../file/board-files.ts';
import { decodeWaveform } from '../media/waveform.ts';
import type { FileHash } from '../records/index.ts';

/** The waveforms of a board's sounds, each worked out once. */
export class Waveforms {
  readonly #files: BoardFiles;
  readonly #waveforms = new Map<FileHash, readonly number[]>();
  readonly #loading = new Map<FileHash, Promise<readonly number[]>>();

  constructor(files: BoardFiles) {
    this.#files = files;
  }

  /** Nothing as long as it isn't there. */
  get(file: FileHash): readonly number[] | undefined {
    return this.#waveforms.get(file);
  }

  /** Rejects where the sound isn't there yet or can't be read. Whoever asks again gets another try. */
  async load(file: FileHash): Promise<readonly number[]> {
    const known = this.#waveforms.get(file) ?? this.#loading.get(file);
    if (known) return known;
    const loading = this.#decode(file);
    this.#loading.set(file, loading);
    try {
      const waveform = await loading;
      this.#waveforms.set(file, waveform);
      return waveform;
    } finally {
      this.#loading.delete(file);
    }
  }

  async #decode(file: FileHash): Promise<readonly number[]> {
    const blob = this.#files.get(file);
    if (!blob) throw new Error(`The sound ${file} isn’t there`);
    const waveform = await decodeWaveform(new Uint8Array(await blob.arrayBuffer()));
    if (!waveform) throw new Error(`The sound ${file} can’t be read`);
    return waveform;
  }
}
