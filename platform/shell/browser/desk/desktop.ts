/*
 * Puts the Desktop interface in front of a desk. Questions and focus commands are handed to the
 * desk at once, and its foreground changes are emitted again from here, so listeners needn't know
 * the desk. The process id is copied once, at construction.
 */
import { Emitter } from '#common';
import type { Desktop, DesktopEvents, DesktopWindow, WindowHandle } from '#platform/shell';
import type { Desk } from './desk.ts';

export class DeskDesktop extends Emitter<DesktopEvents> implements Desktop {
  readonly suiteProcessId: number;
  readonly #desk: Desk;

  constructor(desk: Desk) {
    super();
    this.#desk = desk;
    this.suiteProcessId = desk.suiteProcessId;
    desk.on('foreground-changed', (window) => this.emit('foreground-changed', window));
  }

  foreground(): DesktopWindow | undefined {
    return this.#desk.foreground();
  }

  window(handle: WindowHandle): DesktopWindow | undefined {
    return this.#desk.describe(handle);
  }

  bringForward(handle: WindowHandle): boolean {
    // An unknown handle gives false, and the desk isn't asked to focus.
    const window = this.#desk.byHandle(handle);
    return window !== undefined && this.#desk.focus(window);
  }

  activateProcess(processId: number): boolean {
    return this.#desk.activate(processId);
  }

  deactivateSuite(): boolean {
    return this.#desk.deactivateSuite();
  }

  activeSpace(): number {
    return 1;
  }
}
