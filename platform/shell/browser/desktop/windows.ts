import { Emitter, type Point } from '#common';
import type { ShellWindow, WindowOptions, Windows, WindowsEvents } from '#platform/shell';
import type { DesktopState } from './desktop-state.ts';
import type { VirtualWindow } from './window.ts';

/** The suite's own windows among those of the desktop. */
export class SuiteWindows extends Emitter<WindowsEvents> implements Windows {
  readonly #desktop: DesktopState;
  readonly #create: (options: WindowOptions) => VirtualWindow;

  constructor(desktop: DesktopState, create: (options: WindowOptions) => VirtualWindow) {
    super();
    this.#desktop = desktop;
    this.#create = create;
    desktop.on('created', (window) => window.owner === 'suite' && this.emit('created', window));
    desktop.on('window-focused', (window) => this.emit('focus', window));
    desktop.on('window-blurred', (window) => this.emit('blur', window));
    desktop.on('console', (view, level, text) => isSuite(view.window) && this.emit('console', view, level, text));
  }

  create(options: WindowOptions): ShellWindow {
    return this.#create(options);
  }

  all(): readonly ShellWindow[] {
    return this.#desktop.suiteWindows();
  }

  focused(): ShellWindow | undefined {
    return onlySuite(this.#desktop.focused);
  }

  fromId(id: number): ShellWindow | undefined {
    return onlySuite(this.#desktop.byId(id));
  }

  ofPage(page: { readonly id: number }): ShellWindow | undefined {
    return onlySuite(this.#desktop.views.get(page.id)?.window);
  }

  at(point: Point): ShellWindow | undefined {
    return onlySuite(this.#desktop.topmostAt(point));
  }
}

function isSuite(window: VirtualWindow): boolean {
  return window.owner === 'suite';
}

function onlySuite(window: VirtualWindow | undefined): VirtualWindow | undefined {
  return window && isSuite(window) ? window : undefined;
}
