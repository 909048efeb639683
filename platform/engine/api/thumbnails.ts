import type { Project } from '../project.ts';
import { drawWhole } from '../render/draw-slide.ts';
import { encodePicture } from '../render/encode-picture.ts';
import { readySlide } from '../render/ready-slide.ts';

/** Maximum width and height (pixels): sharp in a slide sorter on a screen with two pixels to a style pixel. */
const maxSide = 400;

/** Small pictures of slides. Each is drawn at the first request after a change. */
export class Thumbnails {
  readonly #project: Project;
  readonly #pictures = new Map<string, Promise<Blob>>();

  constructor(project: Project) {
    this.#project = project;
  }

  of(slide: string): Promise<Blob> {
    let picture = this.#pictures.get(slide);
    if (!picture) {
      picture = this.#draw(slide);
      this.#pictures.set(slide, picture);
      picture.catch(() => this.forget(slide));
    }
    return picture;
  }

  forget(slide: string): void {
    this.#pictures.delete(slide);
  }

  async #draw(slide: string): Promise<Blob> {
    const drawing = await readySlide(this.#project, slide);
    const { width, height } = drawing.size;
    const scale = maxSide / Math.max(width, height);
    return encodePicture(await drawWhole(drawing, { width: width * scale, height: height * scale }));
  }
}
