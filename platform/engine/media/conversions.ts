import type { FileSystem } from '../door/file-system.ts';
import { fileHooks } from '../file/file-hooks.ts';
import type { MediaHooks } from './hooks.ts';

/** How far a conversion is. It is one record from the first report to the last. */
export interface ConversionProgress {
  /** From 0 to 1. */
  progress: number;
  /** Set by whoever wants no more of it. */
  isCancelled: boolean;
  /** The converter itself had to be fetched. */
  anyDownload: boolean;
}

/** The page's converter: from one path of the engine's files to another, by a list of FFmpeg's arguments. */
export type ConvertMultimedia = (
  input: string,
  output: string,
  args: readonly string[],
  progressHandler: (progress: ConversionProgress) => void,
) => Promise<void>;

/** A file that is being converted, for whoever waits for it. */
export interface Conversion {
  readonly id: string;
  /** Of the file. */
  readonly name: string;
  /** From 0 to 1. */
  readonly progress: number;
  /** It ends with its next report. */
  cancel(): void;
}

/** Somebody didn't want to wait for it. */
export class ConversionCancelled extends Error {
  override readonly name = 'ConversionCancelled';
}

/** The files that are being converted now. */
export class Conversions {
  readonly #files: FileSystem;
  readonly #hooks: MediaHooks;
  readonly #converter: () => ConvertMultimedia | undefined;
  readonly #running = new Map<string, Conversion>();
  readonly #cancelled = new Set<string>();
  /** Told whenever one begins, gets on or ends. */
  onChange: ((conversions: readonly Conversion[]) => void) | undefined;

  constructor(files: FileSystem, hooks: MediaHooks, converter: () => ConvertMultimedia | undefined) {
    this.#files = files;
    this.#hooks = hooks;
    this.#converter = converter;
  }

  /** What becomes of a file, or nothing when it can't be converted. Rejects when somebody cancels it. */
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
