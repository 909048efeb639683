import { type ShellWindow, shell, type WindowTraits } from '#platform/shell';

/** Gets a line about what an operation did. */
export type Log = (text: string) => void;

export interface WindowWorkspaceState {
  /** The system's bit mask for a window's behaviour when Spaces change. */
  collectionBehavior: number;
  canJoinAllSpaces: boolean;
  fullScreenPrimary: boolean;
  fullScreenAuxiliary: boolean;
  onActiveSpace: boolean;
}

const CAN_JOIN_ALL_SPACES = 1;
const FULL_SCREEN_PRIMARY = 128;
const FULL_SCREEN_AUXILIARY = 256;

/**
 * What macOS knows beyond an application's own windows: Spaces, and which application is in front. On other systems and
 * after errors, every operation returns a neutral value; none throws.
 */
export class MacWorkspaceManager {
  static readonly #instance = new MacWorkspaceManager();

  #spaceObserverRegistered = false;
  #frontmostApplicationObserverRegistered = false;
  /**
   * True while the suite activates an application. Callbacks for the resulting events are delayed until that has
   * returned.
   */
  #inNativeCall = false;

  static getInstance(): MacWorkspaceManager {
    return MacWorkspaceManager.#instance;
  }

  /** Registers once for the life of the process; later callbacks are ignored. */
  observeSpaceChanges(callback: () => void, log: Log): boolean {
    return this.#attempt('observeSpaceChanges', false, log, () => {
      if (this.#spaceObserverRegistered) return true;
      shell().desktop.on('space-changed', () => {
        log(`[MacWorkspaceManager] Space change detected — t=${Date.now()}`);
        if (this.#inNativeCall) setTimeout(callback, 0);
        else callback();
      });
      this.#spaceObserverRegistered = true;
      return true;
    });
  }

  /** Calls back with the process id of each application that comes to the front, or undefined if it is the suite. */
  observeFrontmostApplicationChanges(callback: (processId: number | undefined) => void, log: Log): boolean {
    return this.#attempt('observeFrontmostApplicationChanges', false, log, () => {
      if (this.#frontmostApplicationObserverRegistered) return true;
      let frontmost = shell().desktop.foreground()?.processId;
      shell().desktop.on('foreground-changed', (window) => {
        // Ignore a change between windows of the same application.
        if (window?.processId === frontmost) return;
        frontmost = window?.processId;
        setTimeout(() => callback(this.getFrontmostExternalApplicationProcessId(log)), 0);
      });
      this.#frontmostApplicationObserverRegistered = true;
      return true;
    });
  }

  getFrontmostExternalApplicationProcessId(log: Log): number | undefined {
    return this.#attempt('getFrontmostExternalApplicationProcessId', undefined, log, () => {
      const processId = shell().desktop.foreground()?.processId;
      return isExternal(processId) ? processId : undefined;
    });
  }

  activateApplicationProcess(processId: number, log: Log): boolean {
    return this.#attempt('activateApplicationProcess', false, log, () => {
      if (!isExternal(processId)) return false;
      const activated = this.#asNativeCall(() => shell().desktop.activateProcess(processId));
      log(`MacWorkspaceManager.activateApplicationProcess=>pid=${processId} activated=${activated}`);
      return activated;
    });
  }

  deactivateApp(log: Log): boolean {
    return this.#attempt('deactivateApp', false, log, () => {
      const deactivated = this.#asNativeCall(() => shell().desktop.deactivateSuite());
      if (deactivated) log('MacWorkspaceManager.deactivateApp=>deactivated');
      return deactivated;
    });
  }

  /** Makes the green button of the frame call the handler instead of entering full screen. */
  overrideGreenButtonWithCustomHandler(window: ShellWindow | undefined, handler: () => void, log: Log): boolean {
    const operation = 'overrideGreenButtonWithCustomHandler';
    return this.#attempt(operation, false, log, () => {
      if (!isAvailable(window, operation, log)) return false;
      if (!window.frame) {
        log(`MacWorkspaceManager.${operation}=>no zoom button`);
        return false;
      }
      window.setZoomAction(() => {
        try {
          handler();
        } catch (error) {
          log(`MacWorkspaceManager.${operation}=>callback error: ${error}`);
        }
      });
      log(`MacWorkspaceManager.${operation}=>done`);
      return true;
    });
  }

  cleanupGreenButtonHandler(windowId: number): void {
    if (isMac()) shell().windows.fromId(windowId)?.setZoomAction(undefined);
  }

  getCurrentSpaceId(log: Log): number | undefined {
    return this.#attempt('getCurrentSpaceId', undefined, log, () => shell().desktop.activeSpace() || undefined);
  }

  /** Returns true if the window's Space can't be read. */
  isWindowOnActiveSpace(window: ShellWindow | undefined, log: Log): boolean {
    const operation = 'isWindowOnActiveSpace';
    return this.#attempt(operation, true, log, () => !isAvailable(window, operation, log) || window.isOnActiveSpace());
  }

  getWindowWorkspaceState(window: ShellWindow | undefined, log: Log): WindowWorkspaceState | undefined {
    const operation = 'getWindowWorkspaceState';
    return this.#attempt(operation, undefined, log, () => {
      if (!isAvailable(window, operation, log)) return undefined;
      const behavior = collectionBehavior(window.traits());
      return {
        collectionBehavior: behavior,
        canJoinAllSpaces: (behavior & CAN_JOIN_ALL_SPACES) !== 0,
        fullScreenPrimary: (behavior & FULL_SCREEN_PRIMARY) !== 0,
        fullScreenAuxiliary: (behavior & FULL_SCREEN_AUXILIARY) !== 0,
        onActiveSpace: window.isOnActiveSpace(),
      };
    });
  }

  /** Shows a window on every Space, above other applications in full screen. It can't be in full screen itself then. */
  normalizeFullScreenAuxiliaryCollectionBehavior(window: ShellWindow | undefined, log: Log): boolean {
    const operation = 'normalizeFullScreenAuxiliaryCollectionBehavior';
    return this.#attempt(operation, false, log, () => {
      if (!isAvailable(window, operation, log)) return false;
      const before = collectionBehavior(window.traits());
      window.change({ fullScreenable: false, visibleOnAllWorkspaces: true, visibleOnFullScreen: true });
      const after = collectionBehavior(window.traits());
      if (after !== before) log(`MacWorkspaceManager.${operation}=>${before} -> ${after}`);
      return true;
    });
  }

  #attempt<Answer>(operation: string, neutral: Answer, log: Log, work: () => Answer): Answer {
    if (!isMac()) return neutral;
    try {
      return work();
    } catch (error) {
      log(`MacWorkspaceManager.${operation}=>error: ${error}`);
      return neutral;
    }
  }

  #asNativeCall<Answer>(work: () => Answer): Answer {
    this.#inNativeCall = true;
    try {
      return work();
    } finally {
      this.#inNativeCall = false;
    }
  }
}

function isMac(): boolean {
  return shell().platform === 'darwin';
}

function isExternal(processId: number | undefined): processId is number {
  return Number.isSafeInteger(processId) && processId! > 0 && processId !== shell().desktop.suiteProcessId;
}

function isAvailable(window: ShellWindow | undefined, operation: string, log: Log): window is ShellWindow {
  if (window && !window.destroyed) return true;
  log(`MacWorkspaceManager.${operation}=>window unavailable`);
  return false;
}

function collectionBehavior(traits: WindowTraits): number {
  return (
    (traits.visibleOnAllWorkspaces ? CAN_JOIN_ALL_SPACES : 0) +
    (traits.fullScreenable ? FULL_SCREEN_PRIMARY : 0) +
    (traits.visibleOnFullScreen ? FULL_SCREEN_AUXILIARY : 0)
  );
}
