import type { Emitter } from '#common';
import type { ShellWindow } from '#platform/shell';

export type AnnotateEvents = {
  /** The layer has closed, and the focus goes to somebody else. */
  dismissed: [];
};

/** The layer in which the teacher draws over the whole screen, as the menu and the focus need it. */
export interface Annotate extends Pick<Emitter<AnnotateEvents>, 'on'> {
  readonly window: ShellWindow | undefined;
  /** Makes its window, hidden, so that it opens at once later. */
  prepare(): void;
  show(): void;
  hide(): void;
  closeMiniBar(): void;
  /** Resolves when the teacher isn't drawing, and has no ink waiting. Ink that she can't see is asked about. */
  whenClosed(): Promise<void>;
  /** The same, but asks her at once what becomes of the ink. Never fails. */
  askToClose(): Promise<void>;
  /** Runs `quit` at once without ink on the screen; else when she has decided what becomes of it, unless she stays. */
  askToQuit(quit: () => void): void;
}
