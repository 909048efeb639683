import type { Point, Remover, Size } from '#common';
import type { Display, ShellWindow } from '#platform/shell';

export interface PositionerTarget extends Point, Partial<Size> {
  window: ShellWindow;
  /** True: moving the window doesn't focus it. Of several windows only the last one should take the focus. */
  skipFocus?: boolean;
}

/** Where the suite's windows belong. The application decides it once, for the hub's windows and all others. */
export interface WindowPlacement {
  readonly targeting: { getCurrentDisplay(): Display };
  /** Calls back whenever the window must find its place anew, and again until it stands on the right display. */
  followDisplays(window: ShellWindow, place: () => void): Remover;
  /** Moves windows to the current display. Those that stand on it already stay where the teacher has put them. */
  createPositioner(): { updateTargets(targets: readonly PositionerTarget[]): void; stop(): void };
}
