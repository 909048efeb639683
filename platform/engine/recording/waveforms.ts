import type { BoardFiles } from '../file/board-files.ts';
import { decodeWaveform } from '../media/waveform.ts';
import type { FileHash } from '../records/index.ts';

/** Computes and caches the waveforms of a board's sounds. */
export class Waveforms {
  readonly #files: BoardFiles;
  readonly #waveforms = new Map<FileHash, readonly number[]>();
  readonly #loading = new Map<FileHash, Promise<readonly number[]>>();

  constructor(files: BoardFiles) {
    this.#files = files;
  }

  /** Undefined while it isn't loaded. */
  get(file: FileHash): readonly number[] | undefined {
    return this.#waveforms.get(file);
  }

  /** Rejects if the sound is missing or can't be read. A later call tries again. */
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
