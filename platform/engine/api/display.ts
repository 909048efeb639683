import type { Size } from '#common';
import type { Screen } from '../render/board.ts';
import { Handle } from './handle.ts';

/** The canvas element that a project is drawn on. Scripts extend it with its size. */
export class Display extends Handle implements Screen {
  readonly #canvasId: string;

  constructor(canvasId: string) {
    super();
    this.#canvasId = canvasId;
  }

  get canvas(): HTMLCanvasElement | undefined {
    const element = document.getElementById(this.#canvasId);
    return element instanceof HTMLCanvasElement ? element : undefined;
  }

  sizeInPixels(): Size {
    const { width = 0, height = 0 } = this.canvas ?? {};
    return { width, height };
  }

  pixelRatio(): number {
    return devicePixelRatio;
  }
}
