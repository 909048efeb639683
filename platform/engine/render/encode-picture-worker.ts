/// <reference lib="webworker" />
import { connectCalls, type MessageEndpoint } from '../remote/calls.ts';

const calls = {
  async encode({ image, type, quality }: { image: ImageBitmap; type: string; quality?: number }): Promise<Blob> {
    const canvas = new OffscreenCanvas(image.width, image.height);
    canvas.getContext('2d')!.drawImage(image, 0, 0);
    image.close();
    return canvas.convertToBlob({ type, quality });
  },
};

export type EncodingCalls = typeof calls;

connectCalls(globalThis as unknown as MessageEndpoint, calls);
