import { pause } from '#common';
import type { Project } from '../project.ts';
import { drawWhole } from '../render/draw-slide.ts';
import { encodePicture } from '../render/encode-picture.ts';
import { readySlide } from '../render/ready-slide.ts';

/** Maximum width and height (pixels): sharp in a slide sorter on a screen with two pixels to a style pixel. */
const maxSide = 400;

/** Maximum part of the page's time in which slides are drawn again. A whole class may draw on all of them at once. */
const maxShare = 0.2;

/** Small pictures of slides. Each is drawn at the first request after a change. */
export class Thumbnails {
  readonly #project: Project;
  readonly #pictures = new Map<string, Promise<Blob>>();
  /** Slides whose pictures were requested or drawn since their last change. */
  readonly #requested = new Set<string>();
  /** Slides that will be drawn soon, with all changes until then. */
  readonly #waiting = new Set<string>();
  /** How long it last took to draw each slide (ms). */
  readonly #times = new Map<string, number>();
  /** When a slide may be drawn again, on the clock of `performance.now()`. */
  #restsUntil = 0;

  constructor(project: Project) {
    this.#project = project;
  }

  of(slide: string): Promise<Blob> {
    this.#requested.add(slide);
    let picture = this.#pictures.get(slide);
    if (!picture) {
      picture = this.#draw(slide);
      this.#pictures.set(slide, picture);
      // The picture may be out of date already, if somebody was drawing meanwhile.
      picture.then(
        () => this.#requested.add(slide),
        () => this.forget(slide),
      );
    }
    return picture;
  }

  forget(slide: string): void {
    if (!this.#waiting.has(slide)) this.#pictures.delete(slide);
  }

  /** Called after a change. Returns whether somebody has a picture that is out of date now, and doesn't know it yet. */
  outdate(slide: string): boolean {
    this.forget(slide);
    return !this.#waiting.has(slide) && this.#requested.delete(slide);
  }

  async #draw(slide: string): Promise<Blob> {
    const lastTime = this.#times.get(slide);
    if (lastTime !== undefined) await this.#rest(slide, lastTime);
    this.#project.events.emit('looked', slide);
    const drawing = await readySlide(this.#project, slide);
    const { width, height } = drawing.size;
    const scale = maxSide / Math.max(width, height);
    const start = performance.now();
    const canvas = await drawWhole(drawing, { width: width * scale, height: height * scale });
    this.#times.set(slide, performance.now() - start);
    return encodePicture(canvas);
  }

  async #rest(slide: string, time: number): Promise<void> {
    const now = performance.now();
    const start = Math.max(now, this.#restsUntil);
    this.#restsUntil = start + time / maxShare;
    this.#waiting.add(slide);
    await pause(start - now);
    this.#waiting.delete(slide);
  }
}
