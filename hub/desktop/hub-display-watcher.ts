/*
 * Follows one window and reports when it is on another display, when its display's metrics change,
 * or when the hub should move to a different display. Platform events start a burst of checks: one
 * at once, then re-checks by a chained timer. Each check refreshes the shared display targeting
 * before comparing the window's display with the target.
 */
import { Emitter, sameRect } from '#common';
import { type Display, type DisplayMetric, type ShellWindow, shell } from '#platform/shell';
import { hubDisplayTargeting } from './hub-display-targeting.ts';

const RECHECK_MS = 500;

export const DisplayManagerEvent = {
  DISPLAY_CHANGED: 'display-changed',
  DISPLAY_COUNT_CHANGED: 'display-count-changed',
} as const;

export type HubDisplayEvents = {
  'display-changed': [display: Display];
  /** The hub has another display to go to. */
  'display-count-changed': [display: Display];
};

/** Tells when the display of a window changes. Displays settle slowly, so each event is followed by some re-checks. */
export class HubDisplayWatcher extends Emitter<HubDisplayEvents> {
  readonly #window: ShellWindow;
  readonly #rechecks: number;
  readonly #removers;
  #displays: readonly Display[];
  #display: Display;
  #timer: ReturnType<typeof setTimeout> | undefined;

  constructor(window: ShellWindow, rechecks = 10) {
    super();
    this.#window = window;
    this.#rechecks = rechecks;
    const { displays } = shell();
    this.#displays = displays.all();
    this.#display = displays.matching(window.bounds());
    this.#removers = [
      displays.on('added', () => this.#burst()),
      displays.on('removed', () => this.#burst()),
      displays.on('metrics-changed', (_, changed) => {
        // Changes of the work area alone start no burst, but a burst that is already running does
        // report them, because the metrics comparison includes the work area.
        if (!onlyWorkArea(changed)) this.#burst();
      }),
    ];
    this.#burst();
  }

  /** A check that is due still runs. */
  removeListeners(): void {
    for (const remove of this.#removers.splice(0)) remove();
  }

  #burst(): void {
    // Dropping the pending timer keeps a single chain of checks, and the count starts afresh with
    // each event.
    clearTimeout(this.#timer);
    this.#check(this.#rechecks);
  }

  #check(left: number): void {
    if (this.#window.destroyed) {
      console.log('DisplayManager: Window is destroyed!');
      return;
    }
    // Scheduled before the comparisons, so that their early returns don't end the burst. With 10
    // re-checks, the last check comes 5 seconds after the event.
    if (left > 0) this.#timer = setTimeout(() => this.#check(left - 1), RECHECK_MS);
    const { displays } = shell();
    const all = displays.all();
    const display = displays.matching(this.#window.bounds());
    const targeting = hubDisplayTargeting();
    targeting.updateTargetDisplayId();
    const target = targeting.getCurrentDisplay();
    if (all.length > 1 && target.id !== display.id) {
      this.emit(DisplayManagerEvent.DISPLAY_COUNT_CHANGED, target);
      // The remembered display stays as it was, so the event is repeated at each re-check until
      // the window is on the target.
      return;
    }
    const known = this.#displays.find(({ id }) => id === display.id);
    // A scale factor going from 1 to 1.5 on the same display is reported once, since the new list
    // is then remembered.
    if (display.id === this.#display.id && (!known || sameMetrics(known, display))) return;
    this.#displays = all;
    this.#display = display;
    this.emit(DisplayManagerEvent.DISPLAY_CHANGED, display);
  }
}

function onlyWorkArea(changed: readonly DisplayMetric[]): boolean {
  return changed.length === 1 && changed[0] === 'workArea';
}

function sameMetrics(one: Display, other: Display): boolean {
  return (
    sameRect(one.bounds, other.bounds) &&
    sameRect(one.workArea, other.workArea) &&
    one.scaleFactor === other.scaleFactor
  );
}
