import { randomUUID } from 'node:crypto';
import type { Rect, Size } from '#common';
import type { Capture, CaptureSource, PictureMoments } from '#platform/shell';
import type { DesktopState } from '../desktop/desktop-state.ts';
import type { VirtualWindow } from '../desktop/window.ts';
import type { ScreenQuestions } from './screen-questions.ts';

/**
 * Takes a PNG of a region of the browser's page that shows `mark`, in the given size; undefined if there is no such
 * page. Only the browser that the suite starts itself can do this. The user sees no sign of it.
 */
export type TakeScreenshot = (region: Rect, size: Size, mark: string) => Promise<Uint8Array | undefined>;

export class ScreenCapture implements Capture {
  photograph: TakeScreenshot | undefined;
  readonly #desktop: DesktopState;
  readonly #questions: ScreenQuestions;

  constructor(desktop: DesktopState, questions: ScreenQuestions) {
    this.#desktop = desktop;
    this.#questions = questions;
  }

  async screen(display: number, moments?: PictureMoments): Promise<Uint8Array> {
    const bounds = this.#desktop.displays.all().find(({ id }) => id === display)?.bounds;
    if (!bounds) throw new Error(`There is no display ${display}`);
    if (this.photograph) {
      const mark = randomUUID();
      const region = await this.#questions.ask('locate-display', { display, mark });
      await moments?.clear();
      const picture = await this.photograph(region, bounds, mark).catch(() => undefined);
      if (picture) moments?.taken();
      if (picture) return picture;
    }
    if (moments) {
      await this.#questions.ask('prepare-capture', { display });
      await moments.clear();
      await this.#questions.ask('take-picture', { display });
      moments.taken();
    }
    return this.#questions.ask('capture-display', { display });
  }

  async sources({ kinds, thumbnail }: Parameters<Capture['sources']>[0]): Promise<readonly CaptureSource[]> {
    const displays = kinds.includes('screen') ? this.#desktop.displays.all().map(({ id }) => id) : [];
    const windows = kinds.includes('window') ? this.#desktop.order().filter(canBeShared).reverse() : [];
    const pictures = await this.#questions.ask('thumbnails', {
      displays,
      windows: windows.map(({ id }) => id),
      size: thumbnail,
    });
    return [
      ...displays.map((displayId, index) => ({
        id: `screen:${displayId}`,
        name: displays.length === 1 ? 'Entire screen' : `Screen ${index + 1}`,
        displayId,
        thumbnail: pictures.displays[index] ?? '',
      })),
      ...windows.map(({ id, title }, index) => {
        const { thumbnail = '', icon } = pictures.windows[index] ?? {};
        return { id: `window:${id}`, name: title, thumbnail, ...(icon && { appIcon: icon }) };
      }),
    ];
  }
}

/**
 * Whether the user would see it as a window: it is in the taskbar, and it isn't transparent, because its picture would
 * be black.
 */
function canBeShared(window: VirtualWindow): boolean {
  return window.visible && !window.parent && !window.transparent && !window.traits().skipTaskbar;
}
