import type { Rect, Remover } from '#common';
import { type Display, type ShellWindow, shell } from '#platform/shell';
import { DisplayTargeting } from './display-targeting.ts';

export interface PositionTarget {
  window: ShellWindow | undefined;
  x: number;
  y: number;
  /** Without both of them the size stays what it is. */
  width?: number;
  height?: number;
  /** Without it the suite's target display. */
  displayId?: number;
  /** True: putting the window right doesn't focus it. */
  skipFocus?: boolean;
}

export interface PositionerOptions {
  /** Compares and sets the size of the page rather than that of the frame. */
  useContentSize?: boolean;
  /** Raises the window within its level whenever it is put right. */
  elevateWindow?: boolean;
  positionExactly?: boolean;
  /** A window that stands on its display already stays where the teacher has put it. */
  keepPlace?: boolean;
  maxRetries?: number;
  /** Hears of every window that was put right: it may lie above others now. */
  onPutRight?(window: ShellWindow): void;
}

const CHECK_FOR_CHANGES_TIMEOUT = 250;
const CHECK_AFTER_SHOW_TIMEOUT = 50;
const MAX_SIZE_AND_POSITION_RETRIES = 3;
const HIGH_DPI_TOLERANCE = 3;
const DEFAULT_TOLERANCE = 10;

type Target = PositionTarget & {
  /** The window has been seen in its place, so this run doesn't move it again. */
  positioned: boolean;
};

/** Puts windows where they belong, again and again until the system leaves them there. */
export class WindowPositioner {
  readonly #options: Required<PositionerOptions>;
  #targets: Target[] = [];
  #currentRetry = 0;
  #timer: ReturnType<typeof setTimeout> | undefined;
  #waiting: readonly Remover[] = [];

  constructor(options: PositionerOptions = {}) {
    this.#options = {
      useContentSize: false,
      elevateWindow: false,
      positionExactly: false,
      keepPlace: false,
      maxRetries: 20,
      onPutRight: () => {},
      ...options,
    };
  }

  /** Starts a new run; the one before ends. */
  updateTargets(targets: readonly PositionTarget[]): void {
    this.stop();
    this.#targets = targets.map((target) => ({
      ...target,
      x: Math.round(target.x),
      y: Math.round(target.y),
      positioned: false,
    }));
    if (this.#liveWindows().some((window) => window.isVisible())) this.#schedule(CHECK_FOR_CHANGES_TIMEOUT);
    else if (targets.length > 0) this.#waitForAWindow();
  }

  /** Gives up: nothing moves any more until the next run. */
  stop(): void {
    this.#end();
    this.#targets = [];
  }

  #liveWindows(): ShellWindow[] {
    return this.#targets.flatMap(({ window }) => (window && !window.destroyed ? [window] : []));
  }

  /** Systems don't place hidden windows reliably. */
  #waitForAWindow(): void {
    console.log(
      'WindowPositioner: All target windows are currently hidden. Skipping positioning until at least one window is visible.',
    );
    const resume = () => {
      console.log('WindowPositioner: A window has been shown. Resuming position checks.');
      this.#end();
      this.#schedule(CHECK_AFTER_SHOW_TIMEOUT);
    };
    this.#waiting = this.#liveWindows().flatMap((window) => [
      window.once('show', resume),
      window.once('restore', resume),
    ]);
  }

  #schedule(delay: number): void {
    if (this.#currentRetry < this.#options.maxRetries)
      this.#timer = setTimeout(() => this.#checkCurrentTargets(), delay);
    else this.#end();
  }

  #checkCurrentTargets(): void {
    // Every target is looked at, also after one that was wrong.
    const right = this.#targets.map((target) => this.#isRight(target));
    if (right.includes(false)) {
      this.#currentRetry += 1;
      this.#schedule(CHECK_FOR_CHANGES_TIMEOUT);
    } else this.stop();
  }

  #end(): void {
    clearTimeout(this.#timer);
    for (const remove of this.#waiting) remove();
    this.#waiting = [];
    this.#currentRetry = 0;
  }

  /** Puts a window that is wrong right, and answers whether it was right before. */
  #isRight(target: Target): boolean {
    const { window } = target;
    if (!window || window.destroyed) {
      console.log(`WindowPositioner: Invalid window target: ${window?.id ?? 'none'}`);
      return true;
    }
    const display = wantedDisplay(target);
    const wanted = (window.isMaximized() && display?.workArea) || {
      x: target.x,
      y: target.y,
      width: target.width ?? 0,
      height: target.height ?? 0,
    };
    const onDisplay = shell().displays.matching(window.bounds()).id === display?.id;
    if (onDisplay && this.#options.keepPlace) return true;
    if (onDisplay && this.#isTargetSizeCorrect(window, wanted) && this.#isPositionCorrect(window, wanted)) return true;
    try {
      this.#putRight(target, window, wanted);
    } catch (error) {
      console.error('WindowPositioner: Error moving window to display:', error);
    }
    return false;
  }

  #isTargetSizeCorrect(window: ShellWindow, { width, height }: Rect): boolean {
    if (!width || !height) return true;
    if (this.#currentRetry > MAX_SIZE_AND_POSITION_RETRIES) {
      console.warn('WindowPositioner: Skipping size check after multiple retries.');
      return true;
    }
    const size = this.#options.useContentSize ? window.contentBounds() : window.bounds();
    return this.#isNear(size.width, width) && this.#isNear(size.height, height);
  }

  /** By the corner of the frame, which is also what is moved. */
  #isPositionCorrect(window: ShellWindow, { x, y }: Rect): boolean {
    const place = window.bounds();
    const tried = this.#currentRetry > MAX_SIZE_AND_POSITION_RETRIES;
    return tried || (this.#isNear(place.x, x) && this.#isNear(place.y, y));
  }

  #isNear(value: number, wanted: number): boolean {
    const highDpi = DisplayTargeting.getInstance().getCurrentDisplay().scaleFactor > 1;
    const exactTolerance = highDpi ? HIGH_DPI_TOLERANCE : 0;
    return Math.abs(value - wanted) <= (this.#options.positionExactly ? exactTolerance : DEFAULT_TOLERANCE);
  }

  #putRight(target: Target, window: ShellWindow, wanted: Rect): void {
    const maximized = window.isMaximized();
    const { resizable } = window.traits();
    if (shell().platform === 'darwin' && window.isFullScreen()) window.setFullScreen(false);
    if (maximized) window.unmaximize();
    if (window.isMinimized()) window.restore();
    if (!target.skipFocus) window.focus();
    if (!resizable) window.change({ resizable: true });
    this.#positionWindow(target, window, wanted);
    this.#sizeWindow(window, wanted);
    if (this.#options.elevateWindow) window.moveTop();
    if (!resizable) window.change({ resizable: false });
    if (maximized) window.maximize();
    this.#options.onPutRight(window);
  }

  #positionWindow(target: Target, window: ShellWindow, { x, y }: Rect): void {
    if (target.positioned) return;
    const place = window.bounds();
    if (place.x === x && place.y === y) target.positioned = true;
    else window.setBounds({ x, y });
  }

  #sizeWindow(window: ShellWindow, wanted: Rect): void {
    const { width, height } = wanted;
    if (!width || !height) return;
    if (this.#options.useContentSize) window.setContentSize({ width, height });
    // Some systems take the size only together with the place.
    else window.setBounds(this.#currentRetry % 2 === 0 ? { width, height } : wanted);
  }
}

function wantedDisplay({ displayId }: PositionTarget): Display | undefined {
  if (displayId === undefined) return DisplayTargeting.getInstance().getCurrentDisplay();
  return shell()
    .displays.all()
    .find(({ id }) => id === displayId);
}
