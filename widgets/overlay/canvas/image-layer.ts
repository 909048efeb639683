import type { Size } from '#common';

/** "tile": repeated at its original size; "cover": a single image that is scaled to cover the screen. */
export type ImageFit = 'tile' | 'cover';

/** Size and resolution of the screen that an overlay covers. */
export interface Screen extends Size {
  /** Device pixels per CSS pixel. */
  dpr: number;
}

/**
 * An image that covers a whole overlay and doesn't move with the overlay's edges. It is rendered once into a separate
 * canvas, which each redraw copies from.
 */
export class ImageLayer {
  readonly #changed: () => void;
  #source: string | null = null;
  #fit: ImageFit = 'tile';
  #screen: Screen = { width: 0, height: 0, dpr: 1 };
  #image: HTMLImageElement | undefined;
  #canvas: HTMLCanvasElement | undefined;
  #fill: CanvasPattern | null = null;

  /** `changed` is called when the image was loaded, removed or scaled. */
  constructor(changed: () => void) {
    this.#changed = changed;
  }

  /** Loads an image. Until that succeeds, there is none. */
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
      this.fitAgain();
    };
    image.src = source;
  }

  setFit(fit: ImageFit): void {
    if (fit === this.#fit) return;
    this.#fit = fit;
    this.fitAgain();
  }

  setScreen(screen: Screen): void {
    const { width, height, dpr } = this.#screen;
    const resized = screen.width !== width || screen.height !== height;
    this.#screen = screen;
    if (screen.dpr !== dpr || (resized && this.#fit === 'cover')) this.fitAgain();
  }

  /** Renders the image again, for a new screen or because the canvas has lost it. */
  fitAgain(): void {
    if (!this.#image) return;
    this.#canvas = prepare(this.#image, this.#fit, this.#screen);
    this.#fill = null;
    this.#changed();
  }

  /** The image as a fill pattern, which starts at the overlay's corner. */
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

/** Size of a canvas in device pixels, at least 1 x 1. */
export function deviceSize({ width, height }: Size, dpr: number): Size {
  return { width: Math.max(1, Math.round(width * dpr)), height: Math.max(1, Math.round(height * dpr)) };
}
