import type { BoardFiles } from '../file/board-files.ts';
import type { FileHash } from '../records/index.ts';

/** A waveform has a value for every so many samples of the sound, and for each second so many values. */
const samplesPerValue = 1000;
const sampleRate = 48_000;
export const valuesPerSecond = sampleRate / samplesPerValue;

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
    const bytes = new Uint8Array(await blob.arrayBuffer());
    const waveform = await new Promise<readonly number[] | undefined>((resolve) => decodeAudioWaveform(bytes, resolve));
    if (!waveform) throw new Error(`The sound ${file} can’t be read`);
    return waveform;
  }
}

/** Hands over the mean of all channels at every thousandth sample, or nothing for what is no sound. */
export function decodeAudioWaveform(bytes: Uint8Array, callback: (waveform?: readonly number[]) => void): void {
  // One that is never heard works without a loudspeaker, and at one rate everywhere.
  const context = new OfflineAudioContext(1, 1, sampleRate);
  context.decodeAudioData(bytes.slice().buffer).then(
    (sound) =>
      callback(toWaveform(Array.from({ length: sound.numberOfChannels }, (_, at) => sound.getChannelData(at)))),
    () => callback(),
  );
}

export function toWaveform(channels: readonly Float32Array[]): number[] {
  const length = Math.ceil((channels[0]?.length ?? 0) / samplesPerValue);
  return Array.from({ length }, (_, index) => {
    const sum = channels.reduce((all, channel) => all + channel[index * samplesPerValue]!, 0);
    return sum / channels.length;
  });
}
