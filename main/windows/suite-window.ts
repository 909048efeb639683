import type { SentEvent } from '#bridge';
import { Emitter, type Remover } from '#common';
import type { Display, Preventable, ShellWindow } from '#platform/shell';
import type { EndReason } from '../finishing/index.ts';
import { type ReportedEvents, sendWindowEvent } from './window-events.ts';

/** How a window, or whoever owns several, follows what happens to the whole suite. */
export interface SuiteMember {
  /** A window event for every page of the suite. */
  sendEvent(...event: SentEvent): void;
  /** The suite's windows belong on another display now. */
  moveWindowToDisplay(display: Display): void;
  /** The teacher is signed out, and what belongs to her account closes. What must be saved first is a finishing job. */
  closeForSignOut(reason: EndReason): void;
  /** From now on closing really closes; before it may only hide. */
  quit(): void;
}

/**
 * A top-level window. A person's close hides it; when the suite closes it, it lets go of all that it listens to. What a
 * window doesn't override doesn't concern it.
 */
export abstract class SuiteWindow<Events extends ReportedEvents = ReportedEvents>
  extends Emitter<Events>
  implements SuiteMember
{
  /** The window while there is one. */
  window: ShellWindow | undefined;
  #isQuitting = false;
  #removers: readonly Remover[] = [];

  abstract create(): Promise<ShellWindow>;
  abstract restoreAndFocus(): void;

  /** Whether the next close is for good. */
  get isQuitting(): boolean {
    return this.#isQuitting;
  }

  sendEvent(...event: SentEvent): void {
    sendWindowEvent(this.window, ...event);
  }

  moveWindowToDisplay(_display: Display): void {}

  closeForSignOut(_reason: EndReason): void {}

  quit(): void {
    this.#isQuitting = true;
  }

  /** Closes the window whatever a person's close would do. */
  closeForGood(): void {
    const { window } = this;
    this.quit();
    window?.close();
    // The close event has done it already, unless the window was gone before.
    if (this.window === window) this.#letGo();
  }

  /** Every window class calls this with the window that it has made. */
  protected adopt(window: ShellWindow, removers: readonly Remover[]): void {
    this.window = window;
    this.#removers = removers;
    window.on('close', (event) => this.#onClose(event));
  }

  /** A person closes the window. */
  protected hide(): void {
    this.window?.hide();
  }

  /** The window closes for good. */
  protected release(): void {}

  #onClose(event: Preventable): void {
    if (this.#isQuitting) {
      this.#letGo();
      return;
    }
    event.prevent();
    this.hide();
  }

  #letGo(): void {
    for (const remove of this.#removers) remove();
    this.#removers = [];
    this.release();
    this.window = undefined;
    (this as unknown as Emitter<ReportedEvents>).emit('window-closed');
  }
}
