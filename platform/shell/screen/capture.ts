import type { Rect, Size } from '#common';
import { element } from './element.ts';

/** A browser without a display of its own never answers. */
const patience = 5000;

/**
 * A picture of one display with every frame in it, as a PNG data address; empty when the browser gives none. The browser
 * asks the person, unless it was started with `--auto-accept-this-tab-capture`.
 */
export async function captureDisplay(region: Rect, size: Size): Promise<string> {
  try {
    const wish = navigator.mediaDevices.getDisplayMedia({ video: true, preferCurrentTab: true } as object);
    const stream = await Promise.race([wish, failAfter(patience)]);
    try {
      const video = element('video', { srcObject: stream, muted: true });
      await video.play();
      const across = video.videoWidth / window.innerWidth;
      const down = video.videoHeight / window.innerHeight;
      const canvas = element('canvas', { width: size.width, height: size.height });
      const { x, y, width, height } = region;
      const source = [x * across, y * down, width * across, height * down] as const;
      canvas.getContext('2d')?.drawImage(video, ...source, 0, 0, size.width, size.height);
      return canvas.toDataURL('image/png');
    } finally {
      for (const track of stream.getTracks()) track.stop();
    }
  } catch (error) {
    console.warn('The browser gave no picture of the screen', error);
    return '';
  }
}

function failAfter(milliseconds: number): Promise<never> {
  return new Promise((_resolve, reject) => {
    setTimeout(() => reject(new Error(`No answer after ${milliseconds} ms`)), milliseconds);
  });
}
