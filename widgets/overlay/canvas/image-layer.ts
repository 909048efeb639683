import type { Size } from '#common';

/** "tile": repeated at its own size; "cover": once, scaled until the whole screen is covered. */
export type ImageFit = 'tile' | 'cover';

/** The part of the screen that an overlay covers. */
export interface Screen extends Size {
  /** Device pixels for each CSS pixel. */
  dpr: number;
}

/**
 * A picture that lies over a whole overlay and stays where it is while the overlay's edges move. It is drawn once into a
 * canvas of its own, and from there with every redraw.
 */
export class ImageLayer {
  readonly #changed: () => void;
  #source: string | null = null;
  #fit: ImageFit = 'tile';
  #screen: Screen = { width: 0, height: 0, dpr: 1 };
  #image: HTMLImageElement | undefined;
  #canvas: HTMLCanvasElement | undefined;
  #fill: CanvasPattern | null = null;

  /** `changed` is called when the picture has come, gone or been fitted anew. */
  constructor(changed: () => void) {
    this.#changed = changed;
  }

  /** Until a new picture has loaded there is none; one that can't be loaded never comes. */
  setSource(source: string | null): void {
    if (source === this.#source) return;
    this.#source = source;
    this.#forget();
    this.#changed();
    if (source === null) return;
    const image = new Image();
    image.onload = () => {
      if (this.#source !== source) return;
      this.#image = image;
      this.#fitAnew();
    };
    image.src = source;
  }

  setFit(fit: ImageFit): void {
    if (fit === this.#fit) return;
    this.#fit = fit;
    this.#fitAnew();
  }

  setScreen(screen: Screen): void {
    const { width, height, dpr } = this.#screen;
    const resized = screen.width !== width || screen.height !== height;
    this.#screen = screen;
    if (screen.dpr !== dpr || (resized && this.#fit === 'cover')) this.#fitAnew();
  }

  /** The picture as a fill that is anchored to the overlay's corner. */
  fillFor(context: CanvasRenderingContext2D): CanvasPattern | null {
    if (this.#canvas) this.#fill ??= context.createPattern(this.#canvas, 'repeat');
    return this.#fill;
  }

  destroy(): void {
    this.#source = null;
    this.#forget();
  }

  #forget(): void {
    this.#image = undefined;
    this.#canvas = undefined;
    this.#fill = null;
  }

  #fitAnew(): void {
    if (!this.#image) return;
    this.#canvas = prepare(this.#image, this.#fit, this.#screen);
    this.#fill = null;
    this.#changed();
  }
}

function prepare(image: HTMLImageElement, fit: ImageFit, screen: Screen): HTMLCanvasElement {
  const width = image.naturalWidth || image.width;
  const height = image.naturalHeight || image.height;
  const canvas = document.createElement('canvas');
  const covers = fit === 'cover' && screen.width > 0 && screen.height > 0 && width > 0 && height > 0;
  Object.assign(canvas, deviceSize(covers ? screen : { width, height }, screen.dpr));
  const scale = covers ? Math.max(canvas.width / width, canvas.height / height) : undefined;
  const drawn = scale ? { width: width * scale, height: height * scale } : canvas;
  const left = (canvas.width - drawn.width) / 2;
  const top = (canvas.height - drawn.height) / 2;
  canvas.getContext('2d')?.drawImage(image, left, top, drawn.width, drawn.height);
  return canvas;
}

/** The size of a backing store: never empty. */
export function deviceSize({ width, height }: Size, dpr: number): Size {
  return { width: Math.max(1, Math.round(width * dpr)), height: Math.max(1, Math.round(height * dpr)) };
}
