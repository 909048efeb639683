import { containsPoint, type Point, type Rect } from '#common';
import type { Display } from '#platform/shell';
import { element, place } from './element.ts';

/** Draws a region with a wallpaper for each display. */
export function drawDisplays(ground: HTMLElement, displays: readonly Display[]): void {
  while (ground.childElementCount > displays.length) ground.lastElementChild?.remove();
  while (ground.childElementCount < displays.length) ground.append(element('div', { className: 'display' }));
  for (const [index, display] of displays.entries()) {
    const region = ground.children[index] as HTMLElement;
    region.dataset.display = String(display.id);
    place(region, display.bounds);
  }
}

/** Fits the displays into the browser window, scaled down if necessary. Returns the scale. */
export function fitDesktop(screen: HTMLElement, desktop: HTMLElement, displays: readonly Display[]): number {
  const { x, y, width, height } = unionOf(displays.map(({ bounds }) => bounds));
  const scale = Math.min(1, window.innerWidth / width, window.innerHeight / height);
  place(screen, {
    x: Math.max(0, Math.round((window.innerWidth - width * scale) / 2)),
    y: Math.max(0, Math.round((window.innerHeight - height * scale) / 2)),
    width: width * scale,
    height: height * scale,
  });
  // No transform without a scale, because text in a transformed layer is slightly blurred.
  desktop.style.transform = scale === 1 ? '' : `scale(${scale})`;
  Object.assign(desktop.style, { left: `${-x * scale}px`, top: `${-y * scale}px` });
  return scale;
}

/** Returns the display at a point, or else the nearest one. */
export function displayAt(displays: readonly Display[], point: Point): Display | undefined {
  const inside = displays.find(({ bounds }) => containsPoint(bounds, point));
  return inside ?? displays.toSorted((one, other) => distance(one.bounds, point) - distance(other.bounds, point))[0];
}

function distance({ x, y, width, height }: Rect, point: Point): number {
  return Math.hypot(Math.max(x - point.x, 0, point.x - (x + width)), Math.max(y - point.y, 0, point.y - (y + height)));
}

function unionOf(rects: readonly Rect[]): Rect {
  const x = Math.min(...rects.map((rect) => rect.x));
  const y = Math.min(...rects.map((rect) => rect.y));
  const right = Math.max(...rects.map((rect) => rect.x + rect.width));
  const bottom = Math.max(...rects.map((rect) => rect.y + rect.height));
  return { x, y, width: right - x, height: bottom - y };
}
