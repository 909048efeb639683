/*
 * Puts the Desktop interface in front of the simulated desktop state. It holds no windows or focus
 * itself: calls are handed on, and foreground changes are emitted again after the state's event
 * queue delivers them.
 */
import { Emitter } from '#common';
import type { Desktop, DesktopEvents, DesktopWindow, WindowHandle } from '#platform/shell';
import type { DesktopState } from './desktop-state.ts';

export class VirtualDesktop extends Emitter<DesktopEvents> implements Desktop {
  readonly suiteProcessId: number;
  readonly #desktop: DesktopState;

  constructor(desktop: DesktopState) {
    super();
    this.#desktop = desktop;
    this.suiteProcessId = desktop.suiteProcessId;
    desktop.on('foreground-changed', (window) => this.emit('foreground-changed', window));
  }

  foreground(): DesktopWindow | undefined {
    return this.#desktop.foreground();
  }

  window(handle: WindowHandle): DesktopWindow | undefined {
    return this.#desktop.describe(handle);
  }

  bringForward(handle: WindowHandle): boolean {
    // Only real windows are searched, so the wallpaper's handle gives false here although `window`
    // can describe it. A window blocked by a modal child passes the focus to that child.
    const window = this.#desktop.byHandle(handle);
    return window !== undefined && this.#desktop.focus(window);
  }

  activateProcess(processId: number): boolean {
    return this.#desktop.activate(processId);
  }

  deactivateSuite(): boolean {
    return this.#desktop.deactivateSuite();
  }

  activeSpace(): number {
    return 1;
  }
}
