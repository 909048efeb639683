/*
 * Brings a set of windows to the hub's current display and, where given, to a size. A new set of
 * targets replaces the running one, then checks follow at intervals: each moves the windows that
 * aren't right yet. The run ends when a check after the first finds nothing wrong, or when the
 * attempts are used up. Attempts, timer and arrived windows belong to one run and are cleared
 * together.
 */
import type { Point, Size } from '#common';
import { type ShellWindow, shell } from '#platform/shell';
import { hubDisplayTargeting } from './hub-display-targeting.ts';

const RECHECK_MS = 250;
/**
 * In pixels for each dimension: with 400 wanted, 410 passes and 411 doesn't.
 */
const SIZE_TOLERANCE = 10;
/** Later checks no longer look at the size. */
const SIZE_CHECKS = 2;

export interface PositionerTarget extends Point, Partial<Size> {
  window: ShellWindow;
}

export interface HubWindowPositionerOptions {
  useContentSize?: boolean;
  /** Raises a window after moving it. */
  raise?: boolean;
  exactSize?: boolean;
  /**
   * Counts all checks, including the immediate one: 20 checks span 4.75 seconds.
   */
  rechecks?: number;
}

/** Moves windows to the hub's display, and does so again until the platform has carried it out. */
export class HubWindowPositioner {
  readonly #options: Required<HubWindowPositionerOptions>;
  #targets: readonly PositionerTarget[] = [];
  #attempts = 0;
  /** Windows that were seen in their place, and are not moved again in this run. */
  readonly #arrived = new Set<ShellWindow>();
  #timer: ReturnType<typeof setTimeout> | undefined;

  constructor({
    useContentSize = false,
    raise = false,
    exactSize = false,
    rechecks = 20,
  }: HubWindowPositionerOptions = {}) {
    this.#options = { useContentSize, raise, exactSize, rechecks };
  }

  updateTargets(targets: readonly PositionerTarget[]): void {
    this.#end();
    // Only the position is rounded. The copies also keep the run independent of later changes to
    // the caller's objects.
    this.#targets = targets.map((target) => ({ ...target, x: Math.round(target.x), y: Math.round(target.y) }));
    this.#check();
  }

  #check(): void {
    const wrong = this.#targets.filter((target) => !this.#isCorrect(target));
    for (const target of wrong) this.#move(target);
    this.#attempts += 1;
    const goesOn = this.#targets.length > 0 && this.#attempts < this.#options.rechecks;
    // The second check takes place even if the first found nothing wrong, as the platform may
    // still be moving windows.
    if (goesOn && (wrong.length > 0 || this.#attempts === 1)) {
      this.#timer = setTimeout(() => this.#check(), RECHECK_MS);
    } else this.#end();
  }

  #end(): void {
    clearTimeout(this.#timer);
    this.#targets = [];
    this.#attempts = 0;
    this.#arrived.clear();
  }

  /** Only the display and the size count, not the place on the display. */
  #isCorrect(target: PositionerTarget): boolean {
    const { window, width, height } = target;
    if (window.destroyed) {
      console.warn('WindowPositioner: Invalid window target:', target);
      // Counting a destroyed window as correct keeps it from being moved and from prolonging the
      // run.
      return true;
    }
    const display = shell().displays.matching(window.bounds());
    if (display.id !== hubDisplayTargeting().getCurrentDisplay().id) return false;
    // Attempts are counted after the comparison, so the size matters in the checks that see 0 and
    // 1. A window that refuses its size can't use up the whole run.
    if (!width || !height || this.#attempts >= SIZE_CHECKS) return true;
    const { useContentSize, exactSize } = this.#options;
    const size = useContentSize ? window.contentBounds() : window.bounds();
    const tolerance = exactSize ? 0 : SIZE_TOLERANCE;
    return Math.abs(size.width - width) <= tolerance && Math.abs(size.height - height) <= tolerance;
  }

  #move({ window, x, y, width, height }: PositionerTarget): void {
    try {
      const maximized = window.isMaximized();
      const { resizable } = window.traits();
      if (window.isMinimized()) window.restore();
      // Only the last target takes the focus, so it doesn't jump from window to window.
      if (window === this.#targets.at(-1)?.window) window.focus();
      if (!resizable) window.change({ resizable: true });
      const { x: left, y: top } = window.bounds();
      // Once seen at its position, a window only has its size set again in this run.
      if (left === x && top === y) this.#arrived.add(window);
      if (!this.#arrived.has(window)) window.setBounds({ x, y });
      if (width && height) {
        if (this.#options.useContentSize) window.setContentSize({ width, height });
        else window.setBounds({ width, height });
      }
      if (this.#options.raise) window.moveTop();
      if (!resizable) window.change({ resizable: false });
      // The state was read before the restore and the move, so a maximized window is maximized
      // again where it now is.
      if (maximized) window.maximize();
    } catch (error) {
      // An error leaves the other windows unaffected, and the next check tries this one again.
      console.error('WindowPositioner: Error moving window to display:', error);
    }
  }
}
