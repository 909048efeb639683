/// <reference lib="webworker" />
import type { Answer } from './calls.ts';

/** Relays messages between a page and its sandbox. */
const page = globalThis as unknown as DedicatedWorkerGlobalScope;

page.onmessage = ({ data: sandbox }: MessageEvent<MessagePort>) => {
  page.onmessage = ({ data }) => sandbox.postMessage(data);
  sandbox.onmessage = ({ data }: MessageEvent<Partial<Answer>>) => {
    page.postMessage(data, data.result instanceof ImageBitmap ? [data.result] : []);
  };
};
