import type { Size } from '#common';
import type { Display } from '#platform/engine';
import { EngineClassExtension, type MethodExtensions } from '../engine-class-extension.ts';
import type { WhiteboardSDK } from '../whiteboard-sdk.ts';

/** The engine's display. The engine asks it for the size of the canvas. */
export class ZTDisplay extends EngineClassExtension {
  readonly wasmParentClassName = 'ZTDisplay';
  readonly #canvasElementId: string;

  constructor(sdk: WhiteboardSDK, canvasElementId: string) {
    super(sdk);
    this.#canvasElementId = canvasElementId;
  }

  static create(sdk: WhiteboardSDK, { id }: HTMLElement): Display {
    return EngineClassExtension.createExtendedInstance(sdk, new ZTDisplay(sdk, id), id) as Display;
  }

  override wasmMethodExtensions(): MethodExtensions {
    return { sizeInPixels: () => this.sizeInPixels(), pixelRatio: () => this.pixelRatio() };
  }

  /** Returns the window's size while the canvas has none. */
  sizeInPixels(): Size {
    const element = document.getElementById(this.#canvasElementId);
    const { width, height } = (element ?? { width: null, height: null }) as Record<'width' | 'height', number | null>;
    if (width && height) return { width, height };

    const { innerWidth, innerHeight } = window;
    const inner = `(${innerWidth}x${innerHeight})`;
    console.error(
      `Canvas element not found or has zero size (${width}x${height}). Using window size as fallback ${inner}`,
    );
    const ratio = this.pixelRatio();
    if (innerWidth && innerHeight) return { width: innerWidth * ratio, height: innerHeight * ratio };
    console.error(
      `Window size is also zero ${inner}. This may lead to further issues. Using FULLHD size as last resort fallback (1920x1080).`,
    );
    return { width: 1920 * ratio, height: 1080 * ratio };
  }

  pixelRatio(): number {
    return window.devicePixelRatio || 1;
  }
}
