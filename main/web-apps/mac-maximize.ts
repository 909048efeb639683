import type { Rect } from '#common';
import { type ShellWindow, shell } from '#platform/shell';

/** So far a window may be from a work area and still count as filling it. */
const MAXIMIZED_TOLERANCE = 4;
/** A size that differs by more is no longer the one to return to. */
const STABLE_TOLERANCE = 2;

/**
 * macOS: the whiteboard's full screen fills the work area of its display in place of a Space of its own. Remembers the
 * bounds of the ordinary window, and tells its own moves and the system's from the teacher's.
 */
export class MacMaximize {
  readonly #window: ShellWindow;
  readonly #onChange: (isMaximized: boolean) => void;
  #normalBounds: Rect | undefined;
  #restoreBounds: Rect | undefined;
  #isMaximized = false;
  #hasMoved = false;
  #isManualResizing = false;
  #isSystemResizing = false;
  #isRecordingSuppressed = false;
  #suppressionTimer: ReturnType<typeof setTimeout> | undefined;

  constructor(window: ShellWindow, onChange: (isMaximized: boolean) => void) {
    this.#window = window;
    this.#onChange = onChange;
    window.on('maximize', () => this.#onSystemZoom());
    window.on('unmaximize', () => this.#leave(150));
    window.on('move', () => this.#onMove());
    window.on('will-resize', (_event, _bounds, edge) => this.#onWillResize(edge !== undefined));
    window.on('resize', () => this.#onResize());
    window.on('resized', () => this.#onResized());
    window.once('closed', () => clearTimeout(this.#suppressionTimer));
  }

  get isMaximized(): boolean {
    return this.#isMaximized;
  }

  maximize({ silent = false } = {}): void {
    const bounds = this.#window.bounds();
    if (!isMaximizedLike(bounds)) {
      this.#restoreBounds = bounds;
      this.#normalBounds = bounds;
    }
    this.#fill(workAreaOf(bounds));
    this.#isMaximized = true;
    this.#isManualResizing = false;
    if (!silent) this.#onChange(true);
  }

  /** The green button, the page's own button and the menu. */
  toggle(): void {
    if (this.#window.destroyed || this.#window.isFullScreen()) return;
    if (!this.#isMaximized) {
      this.maximize();
      return;
    }
    // Dragged to another display it first fills that one.
    if (this.#hasMoved) {
      this.#fill(workAreaOf(this.#window.bounds()));
      return;
    }
    const bounds = this.#restoreBounds ?? this.#normalBounds ?? this.#window.bounds();
    this.#suppressRecording(300);
    this.#window.setBounds(bounds);
    this.#normalBounds = bounds;
    this.#leave(300);
  }

  /** The display has changed, or the window belongs on another one. */
  fillAgain(workArea = workAreaOf(this.#window.bounds())): void {
    this.#fill(workArea);
  }

  #fill(workArea: Rect): void {
    this.#suppressRecording(300);
    this.#window.setBounds(workArea);
    this.#hasMoved = false;
  }

  #leave(suppression: number): void {
    this.#isMaximized = false;
    this.#hasMoved = false;
    this.#isManualResizing = false;
    this.#restoreBounds = undefined;
    this.#suppressRecording(suppression);
    this.#onChange(false);
  }

  #onSystemZoom(): void {
    const bounds = this.#normalBounds ?? this.#window.bounds();
    if (!isMaximizedLike(bounds)) this.#restoreBounds ??= bounds;
    this.#isMaximized = true;
    this.#hasMoved = false;
    this.#isManualResizing = false;
    this.#suppressRecording(150);
    this.#onChange(true);
  }

  #onMove(): void {
    if (this.#isRecordingSuppressed || this.#isSystemResizing) return;
    const bounds = this.#window.bounds();
    if (this.#isMaximized) this.#hasMoved ||= isMaximizedLike(bounds);
    else if (this.#isRecordable(bounds) && this.#isStableSize(bounds)) this.#normalBounds = bounds;
  }

  #onWillResize(isManual: boolean): void {
    this.#isManualResizing = isManual;
    if (isManual) return;
    this.#isSystemResizing = true;
    this.#suppressRecording(350);
  }

  #onResize(): void {
    const bounds = this.#window.bounds();
    if (this.#isManualResizing && this.#isRecordable(bounds)) this.#normalBounds = bounds;
  }

  #onResized(): void {
    this.#isManualResizing = false;
    if (!this.#isSystemResizing) return;
    this.#isSystemResizing = false;
    this.#suppressRecording(150);
  }

  #isRecordable(bounds: Rect): boolean {
    const window = this.#window;
    const isNormal = !window.isMaximized() && !window.isFullScreen() && !window.isMinimized();
    return isNormal && !this.#isMaximized && !isMaximizedLike(bounds);
  }

  #isStableSize({ width, height }: Rect): boolean {
    const known = this.#normalBounds;
    return !known || (isNear(width, known.width, STABLE_TOLERANCE) && isNear(height, known.height, STABLE_TOLERANCE));
  }

  #suppressRecording(milliseconds: number): void {
    this.#isRecordingSuppressed = true;
    clearTimeout(this.#suppressionTimer);
    this.#suppressionTimer = setTimeout(() => {
      this.#isRecordingSuppressed = false;
    }, milliseconds);
  }
}

function workAreaOf(bounds: Rect): Rect {
  return shell().displays.matching(bounds).workArea;
}

function isMaximizedLike(bounds: Rect): boolean {
  const workArea = workAreaOf(bounds);
  return (
    isNear(bounds.width, workArea.width, MAXIMIZED_TOLERANCE) &&
    isNear(bounds.height, workArea.height, MAXIMIZED_TOLERANCE)
  );
}

function isNear(one: number, other: number, tolerance: number): boolean {
  return Math.abs(one - other) <= tolerance;
}
