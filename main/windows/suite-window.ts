import type { SentEvent } from '#bridge';
import { Emitter, type Remover } from '#common';
import type { Display, Preventable, ShellWindow } from '#platform/shell';
import type { EndReason } from '../finishing/index.ts';
import { type ReportedEvents, sendWindowEvent } from './window-events.ts';

/** A window, or an object that manages several, that follows the events of the whole suite. */
export interface SuiteMember {
  /** Passes on an event that is meant for every page of the suite. */
  sendEvent(...event: SentEvent): void;
  /** The suite's windows now belong on this display. */
  moveWindowToDisplay(display: Display): void;
  /**
   * The teacher was signed out: close everything that belongs to her account. What must be saved first is a finishing
   * job.
   */
  closeForSignOut(reason: EndReason): void;
  /** The suite is ending: from now on, closing a window must not just hide it. */
  quit(): void;
}

/**
 * A top-level window. It hides when the user closes it, and is released when the suite closes it. Subclasses override
 * only the events that they need.
 */
export abstract class SuiteWindow<Events extends ReportedEvents = ReportedEvents>
  extends Emitter<Events>
  implements SuiteMember
{
  /** Undefined while there is no window. */
  window: ShellWindow | undefined;
  #isQuitting = false;
  #removers: readonly Remover[] = [];

  abstract create(): Promise<ShellWindow>;
  abstract restoreAndFocus(): void;

  /** Whether the next close is final. */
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

  /** Closes the window even if it would only hide for the user. */
  closeForGood(): void {
    const { window } = this;
    this.quit();
    window?.close();
    // The close event has done this already, unless the window had been destroyed before.
    if (this.window === window) this.#letGo();
  }

  /** Every subclass calls this with the window that it has created. */
  protected adopt(window: ShellWindow, removers: readonly Remover[]): void {
    this.window = window;
    this.#removers = removers;
    window.on('close', (event) => this.#onClose(event));
  }

  /** Called when the user closes the window. */
  protected hide(): void {
    this.window?.hide();
  }

  /** Called when the window is closed for good. */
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
