import type { Rect } from '#common';
import type { WindowOptions } from '#platform/shell';
import type { DesktopState } from '../desktop/desktop-state.ts';
import type { Owner, VirtualWindow } from '../desktop/window.ts';

export interface OtherWindow {
  title: string;
  bounds?: Rect;
  className?: string;
}

/** Plain windows of other applications, each a process of its own, among which the suite has to find its place. */
export class OtherApplications {
  readonly #open: (options: WindowOptions, owner: Owner) => VirtualWindow;
  #lastProcess: number;

  constructor(desktop: DesktopState, open: (options: WindowOptions, owner: Owner) => VirtualWindow) {
    this.#open = open;
    this.#lastProcess = desktop.suiteProcessId + 100;
  }

  /** The new window takes the foreground. */
  open({ title, bounds, className = 'OtherWindow' }: OtherWindow): VirtualWindow {
    this.#lastProcess += 1;
    return this.#open(
      { title, ...(bounds && { bounds }) },
      { owner: 'other', processId: this.#lastProcess, className },
    );
  }
}
