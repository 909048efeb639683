import type { FileSystem } from '../api/file-system.ts';
import { fileHooks } from '../file/file-hooks.ts';
import type { MediaHooks } from './hooks.ts';

/** Progress of a conversion. All reports of a conversion pass the same object. */
export interface ConversionProgress {
  /** From 0 to 1. */
  progress: number;
  /** Set to true to cancel the conversion. */
  isCancelled: boolean;
  /** True if the converter had to be downloaded. */
  anyDownload: boolean;
}

/** The page's converter: converts one file of the engine's file system into another, with FFmpeg arguments. */
export type ConvertMultimedia = (
  input: string,
  output: string,
  args: readonly string[],
  progressHandler: (progress: ConversionProgress) => void,
) => Promise<void>;

/** A running conversion. */
export interface Conversion {
  readonly id: string;
  /** Name of the file. */
  readonly name: string;
  /** From 0 to 1. */
  readonly progress: number;
  /** The conversion stops at its next progress report. */
  cancel(): void;
}

/** Thrown when the user cancels a conversion. */
export class ConversionCancelled extends Error {
  override readonly name = 'ConversionCancelled';
}

/** The running conversions. */
export class Conversions {
  readonly #files: FileSystem;
  readonly #hooks: MediaHooks;
  readonly #converter: () => ConvertMultimedia | undefined;
  readonly #running = new Map<string, Conversion>();
  readonly #cancelled = new Set<string>();
  /** Called when a conversion begins, makes progress or ends. */
  onChange: ((conversions: readonly Conversion[]) => void) | undefined;

  constructor(files: FileSystem, hooks: MediaHooks, converter: () => ConvertMultimedia | undefined) {
    this.#files = files;
    this.#hooks = hooks;
    this.#converter = converter;
  }

  /** Returns the converted file, or undefined if it can't be converted. Rejects if the user cancels. */
  async convert(
    name: string,
    bytes: Uint8Array,
    args: readonly string[],
    extension: string,
  ): Promise<Uint8Array<ArrayBuffer> | undefined> {
    const converter = this.#converter();
    if (!converter) return;
    const id = crypto.randomUUID();
    const input = `/conversions/${id}-input`;
    const output = `/conversions/${id}-output.${extension}`;
    if (fileHooks(this.#files).WriteBufferToFile(bytes, input) === 0) return;
    const cancel = () => this.#cancel(id);
    this.#tell(id, { id, name, progress: 0, cancel });
    try {
      const isDone = await new Promise<boolean>((resolve) =>
        this.#hooks.ConvertMultimediaFile(converter, input, output, args, resolve, (report) => {
          if (this.#cancelled.has(id)) report.isCancelled = true;
          else this.#tell(id, { id, name, progress: report.progress, cancel });
        }),
      );
      if (this.#cancelled.has(id)) throw new ConversionCancelled(`Nobody waits for ${name} any more`);
      return isDone ? new Uint8Array(this.#files.readFile(output)) : undefined;
    } finally {
      this.#tell(id, undefined);
      this.#cancelled.delete(id);
      this.#files.unlink(input);
      this.#files.unlink(output);
    }
  }

  #cancel(id: string): void {
    if (!this.#running.has(id)) return;
    this.#cancelled.add(id);
    this.#tell(id, undefined);
  }

  #tell(id: string, conversion: Conversion | undefined): void {
    if (conversion) this.#running.set(id, conversion);
    else if (!this.#running.delete(id)) return;
    this.onChange?.([...this.#running.values()]);
  }
}
