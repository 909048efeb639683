/*
 * Turns gesture events into strokes on a canvas, movements of a card and short ripples. The card's
 * position, scale and rotation are kept as numbers; changes to them are written to its CSS
 * transform, and hit tests use the same numbers. Strokes are kept apart by gesture id, so several
 * can be drawn at once.
 */
import type { Point } from '#common';
import { GestureEventPhase, type GestureTargetQuery, type PointerGestureEvent, type PointerInput } from '../index.ts';

/** The fields that drag, pinch and wheel events share. */
interface Move {
  deltaTranslation: Point;
  deltaScale: number;
  deltaRotation: number;
}

/**
 * Half the side of the unscaled card in CSS pixels. It has to agree with the size in the page's
 * styles, or hit tests miss the edges.
 */
const halfCard = 80;

/** A canvas for drawing, and a card on it that can be moved. */
export class Board {
  readonly #stage: HTMLElement;
  readonly #card: HTMLElement;
  readonly #ink: CanvasRenderingContext2D;
  /**
   * The center of the card, its scale factor, and its rotation in radians.
   */
  readonly #place: { x: number; y: number; scale: number; rotation: number };
  /** The current end of each stroke, by gesture id. */
  readonly #strokes = new Map<string, Point>();

  constructor(stage: HTMLElement) {
    this.#stage = stage;
    this.#card = stage.querySelector<HTMLElement>('#card')!;
    const canvas = stage.querySelector<HTMLCanvasElement>('#ink')!;
    // As large as the screen, so that resizing the window neither clears nor stretches the drawing.
    canvas.width = screen.width * devicePixelRatio;
    canvas.height = screen.height * devicePixelRatio;
    canvas.style.width = `${screen.width}px`;
    this.#ink = canvas.getContext('2d')!;
    // Lets all drawing use CSS pixels. Setting the canvas size resets the context, so this and the
    // line style must come after it.
    this.#ink.scale(devicePixelRatio, devicePixelRatio);
    this.#ink.lineCap = 'round';
    this.#ink.strokeStyle = '#1d2433';
    this.#place = { x: 0, y: 0, scale: 1, rotation: 0 };
    this.#center();
    window.addEventListener('resize', () => this.#center());
  }

  /** Returns "card" if the point is on the card, else undefined. */
  readonly identify = ({ point }: GestureTargetQuery): string | undefined => {
    // Undoes the card's transform for the point and compares it with the unscaled square. With the
    // center at 200, scale 2 and no rotation, a point at x = 350 gives 75, which is within 80.
    const { x, y, scale, rotation } = this.#place;
    const cos = Math.cos(-rotation);
    const sin = Math.sin(-rotation);
    const [dx, dy] = [(point.x - x) / scale, (point.y - y) / scale];
    const inside = Math.abs(dx * cos - dy * sin) <= halfCard && Math.abs(dx * sin + dy * cos) <= halfCard;
    return inside ? 'card' : undefined;
  };

  transform({ deltaTranslation, deltaScale, deltaRotation }: Move): void {
    this.#place.x += deltaTranslation.x;
    this.#place.y += deltaTranslation.y;
    // Limits the stored scale itself: 2.5 times 1.5 gives 3, not 3.75, and the next change starts
    // from 3.
    this.#place.scale = Math.min(Math.max(this.#place.scale * deltaScale, 0.4), 3);
    this.#place.rotation += deltaRotation;
    this.#show();
  }

  hover({ final, pointersDown }: PointerGestureEvent): void {
    this.#stage.classList.toggle('over-card', !final);
    this.#stage.classList.toggle('holding-card', !final && pointersDown > 0);
  }

  draw({ gestureId, phase, triggeringInput }: PointerGestureEvent): void {
    if (phase === GestureEventPhase.start) this.#strokes.set(gestureId, triggeringInput.location);
    // A browser merges quick moves into one event. Drawing the merged samples keeps curves round;
    // without any, the event's own location is used.
    const samples = triggeringInput.coalescedInput?.length ? triggeringInput.coalescedInput : [triggeringInput];
    for (const { location } of samples) this.#line(gestureId, location, widthOf(triggeringInput));
    if (phase === GestureEventPhase.complete || phase === GestureEventPhase.cancel) this.#strokes.delete(gestureId);
  }

  ripple({ x, y }: Point): void {
    const ripple = document.createElement('div');
    ripple.className = 'ripple';
    ripple.style.left = `${x}px`;
    ripple.style.top = `${y}px`;
    // Needs a CSS animation on the ripple class, since the element is removed only when that ends.
    ripple.addEventListener('animationend', () => ripple.remove());
    this.#stage.append(ripple);
  }

  #line(gestureId: string, to: Point, width: number): void {
    const from = this.#strokes.get(gestureId) ?? to;
    this.#ink.lineWidth = width;
    this.#ink.beginPath();
    this.#ink.moveTo(from.x, from.y);
    this.#ink.lineTo(to.x, to.y);
    this.#ink.stroke();
    this.#strokes.set(gestureId, to);
  }

  #center(): void {
    // Scale and rotation are kept when the window is resized.
    this.#place.x = this.#stage.clientWidth / 2;
    this.#place.y = this.#stage.clientHeight / 2;
    this.#show();
  }

  #show(): void {
    const { x, y, scale, rotation } = this.#place;
    // CSS applies these from right to left, so the position is neither scaled nor rotated. The hit
    // test undoes them in reverse order.
    this.#card.style.transform = `translate(${x}px, ${y}px) rotate(${rotation}rad) scale(${scale})`;
  }
}

function widthOf({ force }: PointerInput): number {
  // A force of 0.5 gives a width of 7.
  return force === undefined ? 4 : 5 + 4 * force;
}
