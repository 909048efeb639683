import { Emitter } from '#common';
import type { CoreCalls, CoreMessage, CoreQuestion } from './core/calls.ts';

type ProgressListener = (event: { progress: number }) => void;

interface Waiting {
  resolve(answer: unknown): void;
  reject(error: Error): void;
}

/** A transcoder with its own worker and file system. It runs one conversion at a time. */
export class Transcoder {
  readonly #events = new Emitter<{ progress: Parameters<ProgressListener> }>();
  readonly #waiting = new Map<number, Waiting>();
  #worker: Worker | undefined;
  #lastId = 0;

  /** Starts the core from the address of its script. */
  load({ coreURL }: { coreURL: string }): void {
    const worker = new Worker(coreURL, { name: 'transcoder' });
    worker.addEventListener('message', ({ data }: MessageEvent<CoreMessage>) => this.#hear(data));
    worker.addEventListener('error', ({ message }) => this.#end(new Error(`The transcoder failed: ${message}`)));
    this.#worker = worker;
  }

  get loaded(): boolean {
    return this.#worker !== undefined;
  }

  /** Stops the worker at once and discards its files. Everything that is still running fails. */
  terminate(): void {
    this.#end(new Error('called FFmpeg.terminate()'));
  }

  /** Calls the listener with the progress of the running conversion, from 0 to 1. */
  on(event: 'progress', listener: ProgressListener): void {
    this.#events.on(event, listener);
  }

  off(event: 'progress', listener: ProgressListener): void {
    this.#events.off(event, listener);
  }

  writeFile(path: string, bytes: Uint8Array<ArrayBuffer>): Promise<void> {
    return this.#call('writeFile', path, bytes);
  }

  exec(args: readonly string[]): Promise<number> {
    return this.#call('exec', args);
  }

  readFile(path: string): Promise<Uint8Array<ArrayBuffer>> {
    return this.#call('readFile', path);
  }

  deleteFile(path: string): Promise<void> {
    return this.#call('deleteFile', path);
  }

  #call<Name extends keyof CoreCalls>(
    call: Name,
    ...args: Parameters<CoreCalls[Name]>
  ): Promise<Awaited<ReturnType<CoreCalls[Name]>>> {
    return new Promise((resolve, reject) => {
      if (!this.#worker) {
        reject(new Error('The transcoder is not loaded'));
        return;
      }
      const id = ++this.#lastId;
      this.#waiting.set(id, { resolve: resolve as Waiting['resolve'], reject });
      this.#worker.postMessage({ id, call, args } satisfies CoreQuestion);
    });
  }

  #hear(message: CoreMessage): void {
    if ('progress' in message) {
      this.#events.emit('progress', message);
      return;
    }
    const waiting = this.#waiting.get(message.id);
    this.#waiting.delete(message.id);
    if ('problem' in message) waiting?.reject(new Error(message.problem));
    else waiting?.resolve(message.answer);
  }

  #end(error: Error): void {
    this.#worker?.terminate();
    this.#worker = undefined;
    for (const { reject } of this.#waiting.values()) reject(error);
    this.#waiting.clear();
  }
}
