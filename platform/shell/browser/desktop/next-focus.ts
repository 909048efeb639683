import type { Clicks, Platform } from '#platform/shell';

export interface Candidate {
  readonly id: number;
  readonly processId: number;
  readonly parentId: number | undefined;
  /** On the screen: shown, not minimized, its application not hidden. */
  readonly visible: boolean;
  readonly focusable: boolean;
  readonly clicks: Clicks;
  /** A modal child keeps the focus away from it. */
  readonly blocked: boolean;
}

/**
 * Who gets the focus when the window that had it closes, hides or gives it away: its parent, else the topmost window
 * that a person would go on with. On macOS the active application keeps the focus among its own windows, and may be left
 * without any. `stack` is the order of the desktop, the lowest first.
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

/** A window that lets clicks through is nothing that a person works in, so it never gets the focus unasked. */
function canTakeOver(window: Candidate): boolean {
  return window.visible && window.focusable && !window.blocked && window.clicks === 'taken';
}
