/// <reference lib="webworker" />

/** Converts media in a worker, for one page. */
import { readArguments } from './arguments.ts';
import type { CoreCalls, CoreMessage, CoreQuestion } from './calls.ts';
import { convert } from './convert.ts';

const worker = globalThis as unknown as DedicatedWorkerGlobalScope;
const files = new Map<string, Uint8Array<ArrayBuffer>>();

const calls: CoreCalls = {
  writeFile: (path, bytes) => void files.set(path, bytes),

  async exec(args) {
    try {
      const job = readArguments(args);
      files.set(job.output, await convert(read(job.input), job, (progress) => tell({ progress })));
      return 0;
    } catch (error) {
      console.warn('The conversion failed:', error);
      return 1;
    }
  },

  readFile: read,
  deleteFile: (path) => void files.delete(path),
};

worker.addEventListener('message', async ({ data: { id, call, args } }: MessageEvent<CoreQuestion>) => {
  try {
    tell({ id, answer: await (calls[call] as (...args: readonly unknown[]) => unknown)(...args) });
  } catch (error) {
    tell({ id, problem: error instanceof Error ? error.message : String(error) });
  }
});

function read(path: string): Uint8Array<ArrayBuffer> {
  const bytes = files.get(path);
  if (!bytes) throw new Error(`${path}: No such file`);
  return bytes;
}

function tell(message: CoreMessage): void {
  worker.postMessage(message);
}
