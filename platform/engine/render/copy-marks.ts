import { type Box, unionBox } from '../boxes.ts';
import type { ObservableValues } from '../observable-values.ts';
import type { Settings } from '../settings.ts';
import { themeColor } from '../theme.ts';
import type { Item } from './item.ts';
import type { LiveLayer, LivePainter } from './live.ts';
import type { Scene } from './scene.ts';
import type { View } from './view.ts';

/** Radius of the mark and size of its icon (style pixels). */
const radius = 12;
const sheet = 8;

/** Marks the objects that stay in place when dragged, because a copy is dragged instead. */
export class CopyMarks implements LivePainter {
  readonly #layer: LiveLayer;
  readonly #settings: ObservableValues<Settings>;
  #items: readonly Item[] = [];

  constructor(layer: LiveLayer, settings: ObservableValues<Settings>) {
    this.#layer = layer;
    this.#settings = settings;
  }

  follow(scene: Scene): void {
    const items = scene.items.filter(({ record, isSeen }) => record.dragsACopy && isSeen);
    if (items.length === 0 && this.#items.length === 0) return;
    this.#items = items;
    this.#layer.show(this);
  }

  boxOf({ zoom }: View): Box | undefined {
    const around = (radius + 2) / zoom;
    const boxes = this.#items.map(({ bounds: { right: x, top: y } }) => {
      return { left: x - around, top: y - around, right: x + around, bottom: y + around };
    });
    return boxes.length > 0 ? boxes.reduce(unionBox) : undefined;
  }

  draw(context: CanvasRenderingContext2D, _surface: unknown, { zoom }: View): void {
    if (!this.#settings.get('shouldShowDragACopyIcon')) return;
    for (const { bounds } of this.#items) {
      context.save();
      context.translate(bounds.right, bounds.top);
      context.scale(1 / zoom, 1 / zoom);
      drawMark(context);
      context.restore();
    }
  }
}

/** A copy icon: two overlapping sheets. */
function drawMark(context: CanvasRenderingContext2D): void {
  context.beginPath();
  context.arc(0, 0, radius, 0, 2 * Math.PI);
  context.fillStyle = themeColor('buttonBackgroundColor');
  context.fill();
  context.strokeStyle = themeColor('buttonForegroundColor');
  context.lineWidth = 1.5;
  for (const at of [-sheet / 2 - 1.5, -sheet / 2 + 1.5]) {
    context.beginPath();
    context.roundRect(at, at, sheet, sheet, 1.5);
    context.fill();
    context.stroke();
  }
}
