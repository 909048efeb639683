import type { Rect, Size } from '#common';
import { element } from './element.ts';

/**
 * A picture of one display with every frame in it, as a PNG data address; empty when the browser gives none. The browser
 * asks the person, unless it was started with `--auto-accept-this-tab-capture`.
 */
export async function captureDisplay(region: Rect, size: Size): Promise<string> {
  try {
    const stream = await navigator.mediaDevices.getDisplayMedia({ video: true, preferCurrentTab: true } as object);
    try {
      const video = element('video', { srcObject: stream, muted: true });
      await video.play();
      const scale = video.videoWidth / window.innerWidth;
      const canvas = element('canvas', { width: size.width, height: size.height });
      const { x, y, width, height } = region;
      const source = [x * scale, y * scale, width * scale, height * scale] as const;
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
