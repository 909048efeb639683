/*
 * Shows the suite's share of a desk as the Windows interface. Lookups put their question to the
 * desk and then drop an answer that another application owns, so callers get undefined instead of
 * a foreign window. Desk events are emitted again under this interface's names: creation and
 * console output only for suite windows, focus and blur just as they come.
 */
import { Emitter, type Point } from '#common';
import type { ShellWindow, WindowOptions, Windows, WindowsEvents } from '#platform/shell';
import type { Desk } from './desk.ts';
import type { DeskWindow } from './window.ts';

/** The suite's own windows among those of the desktop. */
export class SuiteWindows extends Emitter<WindowsEvents> implements Windows {
  readonly #desk: Desk;
  readonly #create: (options: WindowOptions) => DeskWindow;

  constructor(desk: Desk, create: (options: WindowOptions) => DeskWindow) {
    super();
    this.#desk = desk;
    this.#create = create;
    desk.on('created', (window) => window.owner === 'suite' && this.emit('created', window));
    desk.on('window-focused', (window) => this.emit('focus', window));
    desk.on('window-blurred', (window) => this.emit('blur', window));
    desk.on('console', (view, level, text) => isSuite(view.window) && this.emit('console', view, level, text));
  }

  create(options: WindowOptions): ShellWindow {
    return this.#create(options);
  }

  all(): readonly ShellWindow[] {
    return this.#desk.suiteWindows();
  }

  focused(): ShellWindow | undefined {
    return onlySuite(this.#desk.focused);
  }

  fromId(id: number): ShellWindow | undefined {
    return onlySuite(this.#desk.byId(id));
  }

  ofPage(page: { readonly id: number }): ShellWindow | undefined {
    // A page without a registered view gives undefined too.
    return onlySuite(this.#desk.views.get(page.id)?.window);
  }

  at(point: Point): ShellWindow | undefined {
    // The desk's one answer is filtered, with no second search for a suite window underneath.
    return onlySuite(this.#desk.topmostAt(point));
  }
}

function isSuite(window: DeskWindow): boolean {
  return window.owner === 'suite';
}

function onlySuite(window: DeskWindow | undefined): DeskWindow | undefined {
  return window && isSuite(window) ? window : undefined;
}
