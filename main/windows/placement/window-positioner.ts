import type { Rect, Remover } from '#common';
import { type Display, type ShellWindow, shell } from '#platform/shell';
import { isOtherProgramInFront } from '../governance/index.ts';
import { DisplayTargeting } from './display-targeting.ts';

export interface PositionTarget {
  window: ShellWindow | undefined;
  x: number;
  y: number;
  /** Without both of them the size isn't changed. */
  width?: number;
  height?: number;
  /** The suite's target display by default. */
  displayId?: number;
  /** Don't focus the window when it is corrected. */
  skipFocus?: boolean;
}

export interface PositionerOptions {
  /** Use the size of the page instead of that of the frame. */
  useContentSize?: boolean;
  /** Raise the window within its level whenever it is corrected. */
  elevateWindow?: boolean;
  positionExactly?: boolean;
  /** Leave a window that is already on its display where the teacher has put it. */
  keepPlace?: boolean;
  maxRetries?: number;
  /** Called for every window that was corrected, because it may be above others now. */
  onPutRight?(window: ShellWindow): void;
}

const CHECK_FOR_CHANGES_TIMEOUT = 250;
const CHECK_AFTER_SHOW_TIMEOUT = 50;
const MAX_SIZE_AND_POSITION_RETRIES = 3;
const HIGH_DPI_TOLERANCE = 3;
const DEFAULT_TOLERANCE = 10;

type Target = PositionTarget & {
  /** The window has reached its place, so this run doesn't move it again. */
  positioned: boolean;
};

/** Puts windows in their places, and repeats that until the system leaves them there. */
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

  /** Starts a new run and ends the previous one. */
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

  /** Ends the run. Windows aren't moved until the next one. */
  stop(): void {
    this.#end();
    this.#targets = [];
  }

  #liveWindows(): ShellWindow[] {
    return this.#targets.flatMap(({ window }) => (window && !window.destroyed ? [window] : []));
  }

  /** Waits until a window is visible, because systems don't place hidden windows reliably. */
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
    // Correct all windows in each check, not only the first wrong one.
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

  /** Corrects a window if needed. Returns whether it was right before. */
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

  /** Compares the top left corner of the frame, because that is what is moved. */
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
    if (!target.skipFocus && !isOtherProgramInFront()) window.focus();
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
    // Some systems accept the size only together with the position, so alternate between both.
    else window.setBounds(this.#currentRetry % 2 === 0 ? { width, height } : wanted);
  }
}

function wantedDisplay({ displayId }: PositionTarget): Display | undefined {
  if (displayId === undefined) return DisplayTargeting.getInstance().getCurrentDisplay();
  return shell()
    .displays.all()
    .find(({ id }) => id === displayId);
}
