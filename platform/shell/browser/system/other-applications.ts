import type { Rect } from '#common';
import type { WindowOptions } from '#platform/shell';
import type { DesktopState } from '../desktop/desktop-state.ts';
import type { Owner, VirtualWindow } from '../desktop/window.ts';

export interface OtherWindow {
  title: string;
  bounds?: Rect;
  className?: string;
}

/** Simulates plain windows of other applications, each with a process id of its own. */
export class OtherApplications {
  readonly #open: (options: WindowOptions, owner: Owner) => VirtualWindow;
  #lastProcess: number;

  constructor(desktop: DesktopState, open: (options: WindowOptions, owner: Owner) => VirtualWindow) {
    this.#open = open;
    this.#lastProcess = desktop.suiteProcessId + 100;
  }

  /** Opens a window, which takes the foreground. */
  open({ title, bounds, className = 'OtherWindow' }: OtherWindow): VirtualWindow {
    this.#lastProcess += 1;
    return this.#open(
      { title, ...(bounds && { bounds }) },
      { owner: 'other', processId: this.#lastProcess, className },
    );
  }
}
