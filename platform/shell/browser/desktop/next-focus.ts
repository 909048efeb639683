import type { Clicks, Platform } from '#platform/shell';

export interface Candidate {
  readonly id: number;
  readonly processId: number;
  readonly parentId: number | undefined;
  /** Shown, not minimized, and its application not hidden. */
  readonly visible: boolean;
  readonly focusable: boolean;
  readonly clicks: Clicks;
  /** Whether a modal child blocks it. */
  readonly blocked: boolean;
}

/**
 * Returns the window to focus when the focused one closes, hides or gives up the focus: its parent, else the topmost
 * window that the user can work in. On macOS the focus stays within the active application, so there may be none.
 * `stack` is the stacking order, the lowest first.
 */
export function nextFocus<Window extends Candidate>(
  stack: readonly Window[],
  leaving: Candidate,
  platform: Platform,
  activeProcess: number | undefined,
): Window | undefined {
  const able = stack.filter((window) => window.id !== leaving.id && canTakeOver(window)).reverse();
  const parent = able.find((window) => window.id === leaving.parentId);
  if (parent) return parent;
  return platform === 'darwin' ? able.find((window) => window.processId === activeProcess) : able[0];
}

/** Windows that let clicks through are overlays, so they never get the focus automatically. */
function canTakeOver(window: Candidate): boolean {
  return window.visible && window.focusable && !window.blocked && window.clicks === 'taken';
}
