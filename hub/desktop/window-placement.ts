import type { Point, Remover, Size } from '#common';
import type { Display, ShellWindow } from '#platform/shell';

export interface PositionerTarget extends Point, Partial<Size> {
  window: ShellWindow;
  /** True: moving the window doesn't focus it. Of several windows only the last one should take the focus. */
  skipFocus?: boolean;
}

/** The positions of the suite's windows. The application decides on them once, for the hub's windows and all others. */
export interface WindowPlacement {
  readonly targeting: { getCurrentDisplay(): Display };
  /** Calls `place` whenever the window has to be placed again, and repeatedly until it is on the right display. */
  followDisplays(window: ShellWindow, place: () => void): Remover;
  /** Moves windows to the current display. Those that are there already stay where the teacher has put them. */
  createPositioner(): { updateTargets(targets: readonly PositionerTarget[]): void; stop(): void };
}
