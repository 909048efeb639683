import type { Rect } from '#common';
import type { WindowOptions } from '#platform/shell';
import type { Desk } from '../desk/desk.ts';
import type { DeskWindow, Owner } from '../desk/window.ts';

export interface OtherWindow {
  title: string;
  bounds?: Rect;
  className?: string;
}

/** Plain windows of other applications, each a process of its own, among which the suite has to find its place. */
export class OtherApplications {
  readonly #open: (options: WindowOptions, owner: Owner) => DeskWindow;
  #lastProcess: number;

  constructor(desk: Desk, open: (options: WindowOptions, owner: Owner) => DeskWindow) {
    this.#open = open;
    this.#lastProcess = desk.suiteProcessId + 100;
  }

  /** The new window takes the foreground. */
  open({ title, bounds, className = 'OtherWindow' }: OtherWindow): DeskWindow {
    this.#lastProcess += 1;
    return this.#open(
      { title, ...(bounds && { bounds }) },
      { owner: 'other', processId: this.#lastProcess, className },
    );
  }
}
