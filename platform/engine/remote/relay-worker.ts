/// <reference lib="webworker" />
import type { Answer } from './calls.ts';

/** Hands on what a page and its sandbox say to one another. */
const page = globalThis as unknown as DedicatedWorkerGlobalScope;

page.onmessage = ({ data: sandbox }: MessageEvent<MessagePort>) => {
  page.onmessage = ({ data }) => sandbox.postMessage(data);
  sandbox.onmessage = ({ data }: MessageEvent<Partial<Answer>>) => {
    page.postMessage(data, data.result instanceof ImageBitmap ? [data.result] : []);
  };
};
