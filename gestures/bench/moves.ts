import { DragGestureRecognizer, DrawGestureRecognizer, GestureManager } from '../index.ts';

/** Duration of one pointer move (microseconds). */
export interface MoveCosts {
  bare: number;
  recognized: number;
}

declare global {
  interface Window {
    measureMoves: () => MoveCosts;
  }
}

const fingers = 10;
const recognizers = 10;
const moves = 10_000;
const rounds = 9;
const surface = document.querySelector<HTMLElement>('#surface')!;
let heard = 0;

/**
 * Measures moves of ten fingers with all ten recognizers, and with a listener that only reads the pointer's position.
 */
window.measureMoves = () => {
  const bare: number[] = [];
  const recognized: number[] = [];
  for (let round = 0; round < rounds; round++) {
    bare.push(withBareListener(timeMoves));
    recognized.push(withRecognizers(timeMoves));
  }
  const events = recognizers * (moves + fingers) * rounds;
  if (heard < events) throw new Error(`The recognizers told ${heard} events of ${events}`);
  return { bare: median(bare), recognized: median(recognized) };
};

function withBareListener(measure: () => number): number {
  const place = { x: 0, y: 0 };
  const listener = (event: PointerEvent) => {
    place.x = event.clientX;
    place.y = event.clientY;
  };
  window.addEventListener('pointermove', listener);
  const cost = measure();
  window.removeEventListener('pointermove', listener);
  return cost;
}

function withRecognizers(measure: () => number): number {
  const manager = new GestureManager({ target: surface, shouldPreventScrolling: true });
  const handler = () => {
    heard++;
  };
  for (let index = 0; index < recognizers; index++) {
    const Preset = index % 2 ? DrawGestureRecognizer : DragGestureRecognizer;
    manager.addGestureRecognizer(new Preset({ handler }));
  }
  for (let finger = 0; finger < fingers; finger++) surface.dispatchEvent(pointerEvent('pointerdown', finger, 0));
  const cost = measure();
  manager.destroy();
  return cost;
}

/** Events are created in advance, because that isn't part of what is measured. */
function timeMoves(): number {
  const events = Array.from({ length: moves }, (_, index) =>
    pointerEvent('pointermove', index % fingers, 10 + Math.floor(index / fingers)),
  );
  const begin = performance.now();
  for (const event of events) surface.dispatchEvent(event);
  return ((performance.now() - begin) / moves) * 1000;
}

/** Creates an event with coalesced events, because a browser adds at least one to each move. */
function pointerEvent(type: string, finger: number, step: number): PointerEvent {
  const init = {
    bubbles: true,
    pointerId: finger + 100,
    pointerType: 'touch',
    clientX: 80 * finger + (step % 300),
    clientY: step % 500,
  };
  return new PointerEvent(type, { ...init, coalescedEvents: [new PointerEvent(type, init)] });
}

function median(values: readonly number[]): number {
  return values.toSorted((one, other) => one - other)[Math.floor(values.length / 2)]!;
}
