import type { Entries, Wipe } from '../records/index.ts';
import { drawingTimeout, inWorker, Remote } from '../remote/remote.ts';
import type { ErasingCalls } from './erasing-worker.ts';
import type { Piece } from './outline.ts';
import { isCut, wiped } from './wipes.ts';

/** An inked area, in pieces small enough to be repainted and erased separately. */
export interface Inked {
  readonly area: readonly Piece[];
  /** The dense middle of a pencil's line. */
  readonly core?: readonly Piece[];
}

interface Known {
  readonly wipes: readonly Wipe[];
  readonly remains: Inked;
}

/** Remains that a worker calculates. */
interface RemoteRemains {
  /** Until the worker has finished, what was known last. */
  remains: Inked;
  /** Resolves when the worker has finished. Undefined after that. */
  coming: Promise<void> | undefined;
}

/**
 * Maximum number of points of new wipes that the page subtracts itself, and the same multiplied by the corners of the
 * ink.
 */
const maxPoints = 200;
const maxWork = 200_000;

const known = new WeakMap<Inked, Known>();
const remote = new WeakMap<Entries<Wipe>, WeakMap<Inked, RemoteRemains>>();

/** The erasing that runs for some ink. Ink that takes the place of other ink shares it. */
interface Erasing {
  running?: Promise<void> | undefined;
}

const erasings = new WeakMap<Inked, Erasing>();

/** The ink to show until a worker has erased it for the first time. */
const shownFirst = new WeakMap<Inked, Inked>();

const worker = new Remote<ErasingCalls>(
  async () => inWorker(new Worker(new URL('./erasing-worker.ts', import.meta.url), { type: 'module' })),
  {},
  drawingTimeout,
);

/**
 * The ink that remains after some wipes. Cached, so that only new wipes are computed. If there are many, a worker does
 * that: `comingRemains` tells when it has finished. Ink whose earlier remains aren't known is hidden until then.
 */
export function remainsOf(whole: Inked, wipes: Entries<Wipe> | undefined): Inked {
  const all = wipes ? Object.values(wipes) : [];
  if (!wipes || all.length === 0) return whole;
  const found = remote.get(wipes)?.get(whole);
  if (found) return found.remains;
  const last = known.get(whole);
  const isContinued = last?.wipes.every((wipe) => all.includes(wipe)) ?? false;
  if (last && isContinued && last.wipes.length === all.length) return last.remains;
  const before = isContinued ? last!.remains : whole;
  const added = isContinued ? all.filter((wipe) => !last!.wipes.includes(wipe)) : all;
  const points = added.reduce((sum, wipe) => sum + pointsOf(wipe), 0);
  if ((points > maxPoints || points * cornersOf(before) > maxWork) && typeof Worker !== 'undefined') {
    return eraseInWorker(whole, wipes, before, added);
  }
  const remains = added.reduce(wiped, before);
  known.set(whole, { wipes: all, remains });
  return remains;
}

/** Resolves when a worker has calculated what the last `remainsOf` has returned. Undefined if that is final. */
export function comingRemains(whole: Inked, wipes: Entries<Wipe> | undefined): Promise<void> | undefined {
  return wipes && remote.get(wipes)?.get(whole)?.coming;
}

/**
 * Called when an object that users see already has changed: `whole` takes the place of `before`. `remains` is shown until
 * a worker has calculated what is left of it.
 */
export function replaceInk(before: Inked, whole: Inked, remains: () => Inked): void {
  if (before !== whole) erasings.set(whole, erasingOf(before));
  if (!known.has(whole) && !shownFirst.has(whole)) shownFirst.set(whole, remains());
}

function erasingOf(ink: Inked): Erasing {
  const erasing = erasings.get(ink) ?? {};
  erasings.set(ink, erasing);
  return erasing;
}

/** Caches what an eraser has already computed during its drag, so that nothing is left to compute at its end. */
export function cacheRemains(whole: Inked, wipes: readonly Wipe[], remains: Inked): void {
  known.set(whole, { wipes, remains });
}

/**
 * Only one erasing of the same object runs at a time. While a recording plays an eraser, or the user resizes the object,
 * each frame has another one, and those in between are left out.
 */
function eraseInWorker(whole: Inked, wipes: Entries<Wipe>, ink: Inked, added: readonly Wipe[]): Inked {
  const erased: RemoteRemains = {
    remains: known.get(whole)?.remains ?? shownFirst.get(whole) ?? { area: [] },
    coming: undefined,
  };
  const byWhole = remote.get(wipes) ?? new WeakMap<Inked, RemoteRemains>();
  remote.set(wipes, byWhole.set(whole, erased));
  const erasing = erasingOf(whole);
  if (erasing.running) {
    erased.coming = erasing.running.then(() => void byWhole.delete(whole));
    return erased.remains;
  }
  erased.coming = worker
    .call('erase', { ink, wipes: added })
    .catch((error) => {
      console.warn('The whiteboard can’t erase a part of an object:', error);
      return ink;
    })
    .then((remains) => {
      erased.remains = remains;
      erased.coming = undefined;
      known.set(whole, { wipes: Object.values(wipes), remains });
      erasing.running = undefined;
    });
  erasing.running = erased.coming;
  return erased.remains;
}

/** A cut is a single area, which is subtracted at once. */
function pointsOf(wipe: Wipe): number {
  return isCut(wipe) ? wipe.outline.length / 20 : wipe.way.length / 2;
}

function cornersOf({ area, core = [] }: Inked): number {
  return [...area, ...core].reduce((sum, piece) => piece.reduce((all, ring) => all + ring.length / 2, sum), 0);
}
