import { Emitter, type Remover, sameRect } from '#common';
import { type Display, type Platform, type ShellWindow, shell } from '#platform/shell';
import { DisplayTargeting } from './display-targeting.ts';
import { buildTopologySignature } from './topology.ts';

export const DisplayEvent = {
  /** The window is on another display, or its display has changed. Passes that display. */
  DISPLAY_CHANGED: 'display-changed',
  /** Displays were added or removed, or the window is on the wrong display. Passes the right one. */
  DISPLAY_COUNT_CHANGED: 'display-count-changed',
} as const;

type DisplayEvents = {
  [DisplayEvent.DISPLAY_CHANGED]: [display: Display];
  [DisplayEvent.DISPLAY_COUNT_CHANGED]: [display: Display];
};

export interface WatchOptions {
  /** Number of checks after a change, half a second apart. */
  maxRetries?: number;
  platform?: Platform;
  /** Windows: report a removed display at the first check. */
  emitDisplayRemovedEvent?: boolean;
}

const CHECK_FOR_CHANGES_TIMEOUT = 500;
/** macOS rearranges displays in steps, so a state must be seen twice in a row. */
const MAC_TOPOLOGY_STABLE_CHECKS = 2;

/** Reports changes of the displays to one window. */
export class DisplayManager extends Emitter<DisplayEvents> {
  readonly #window: ShellWindow;
  readonly #options: Required<WatchOptions>;
  readonly #removers: readonly Remover[];
  #previousDisplays: readonly Display[];
  #currentDisplay: Display;
  #currentRetry = 0;
  #timer: ReturnType<typeof setTimeout> | undefined;
  #pendingMacTopology: { signature: string; checks: number } | undefined;

  constructor(window: ShellWindow, options: WatchOptions = {}) {
    super();
    const { displays, platform } = shell();
    this.#window = window;
    this.#options = { maxRetries: 10, platform, emitDisplayRemovedEvent: false, ...options };
    this.#previousDisplays = displays.all();
    this.#currentDisplay = displays.matching(window.bounds());
    const onScreenChange = () => this.#onScreenChange();
    this.#removers = [
      displays.on('added', onScreenChange),
      displays.on('removed', onScreenChange),
      displays.on('metrics-changed', onScreenChange),
    ];
    onScreenChange();
  }

  removeListeners(): void {
    clearTimeout(this.#timer);
    for (const remove of this.#removers) remove();
    this.removeAllListeners();
  }

  #onScreenChange(): void {
    clearTimeout(this.#timer);
    this.#currentRetry = 0;
    this.#checkDisplayChanges();
    this.#schedule();
  }

  #schedule(): void {
    if (this.#currentRetry >= this.#options.maxRetries) return;
    this.#timer = setTimeout(() => {
      this.#currentRetry += 1;
      this.#checkDisplayChanges();
      this.#schedule();
    }, CHECK_FOR_CHANGES_TIMEOUT);
  }

  #checkDisplayChanges(): void {
    if (this.#window.destroyed) {
      console.log('DisplayManager: Window is destroyed!');
      return;
    }
    const displays = shell().displays.all();
    const display = shell().displays.matching(this.#window.bounds());
    if (this.#hasDisplayCountChanged(displays, display)) return;
    const before = this.#previousDisplays.find(({ id }) => id === display.id);
    const moved = display.id !== this.#currentDisplay.id;
    if (!moved && !(before && hasDisplayChanged(before, display))) return;
    this.#accept(displays, display);
    this.emit(DisplayEvent.DISPLAY_CHANGED, display);
  }

  /**
   * Emits an event if displays were added or removed, or if the window is on the wrong one. Returns whether the check
   * is finished.
   */
  #hasDisplayCountChanged(displays: readonly Display[], display: Display): boolean {
    const targeting = DisplayTargeting.getInstance();
    targeting.updateTargetDisplayId();
    const target = targeting.getCurrentDisplay();
    const { platform, emitDisplayRemovedEvent } = this.#options;
    const countChanged = displays.length !== this.#previousDisplays.length;
    const misplaced = displays.length > 1 && target.id !== display.id;
    if (platform === 'darwin' && (countChanged || misplaced)) {
      if (this.#isStable(buildTopologySignature(displays, target))) this.#tellTarget(displays, target);
      return true;
    }
    this.#pendingMacTopology = undefined;
    if (platform === 'win32' && emitDisplayRemovedEvent && displays.length < this.#previousDisplays.length) {
      this.#tellTarget(displays, target);
      return true;
    }
    if (misplaced) this.emit(DisplayEvent.DISPLAY_COUNT_CHANGED, target);
    return misplaced;
  }

  #isStable(signature: string): boolean {
    const seen = this.#pendingMacTopology?.signature === signature ? this.#pendingMacTopology.checks : 0;
    const stable = seen + 1 >= MAC_TOPOLOGY_STABLE_CHECKS;
    this.#pendingMacTopology = stable ? undefined : { signature, checks: seen + 1 };
    return stable;
  }

  #tellTarget(displays: readonly Display[], target: Display): void {
    this.#accept(displays, target);
    this.emit(DisplayEvent.DISPLAY_COUNT_CHANGED, target);
  }

  #accept(displays: readonly Display[], display: Display): void {
    this.#previousDisplays = displays;
    this.#currentDisplay = display;
  }
}

function hasDisplayChanged(before: Display, now: Display): boolean {
  return (
    !sameRect(before.bounds, now.bounds) ||
    !sameRect(before.workArea, now.workArea) ||
    before.scaleFactor !== now.scaleFactor
  );
}
