import { containsPoint, Emitter, type Point } from '#common';
import { type DesktopWindow, type Platform, stackOrder, type WindowHandle } from '#platform/shell';
import type { EventQueue } from '../event-queue.ts';
import type { VirtualDisplays } from './displays.ts';
import { nextFocus } from './next-focus.ts';

import type { VirtualView } from './view.ts';
import type { VirtualWindow } from './window.ts';

/** Tells the screen what to redraw. */
export type DesktopChanges = {
  window: [window: VirtualWindow];
  gone: [id: number];
  order: [];
  /** Another view has the keyboard focus. */
  focus: [];
  /** Displays, menus, trays and everything else that belongs to no window. */
  desktop: [];
};

export type DesktopStateEvents = {
  created: [window: VirtualWindow];
  /** The last of the suite's windows has closed. */
  emptied: [];
  'window-focused': [window: VirtualWindow];
  'window-blurred': [window: VirtualWindow];
  'foreground-changed': [window: DesktopWindow | undefined];
  console: [view: VirtualView, level: string, text: string];
};

/** How late a busy page may report a press (milliseconds). */
const MAX_DELAY = 10_000;

/** All windows on the desktop, of every application: their stacking order, and which one has the focus. */
export class DesktopState extends Emitter<DesktopStateEvents> {
  readonly changes = new Emitter<DesktopChanges>();
  readonly platform: Platform;
  readonly eventQueue: EventQueue;
  readonly displays: VirtualDisplays;
  readonly suiteProcessId: number;
  readonly views = new Map<number, VirtualView>();
  /** In the order in which they were last raised. */
  #windows: VirtualWindow[] = [];
  #focused: VirtualWindow | undefined;
  /** When another window got the focus last (milliseconds). */
  #focusedAt = 0;
  #activeProcess: number | undefined;
  #foreground: DesktopWindow | undefined;
  /** The wallpaper. The system reports it as a window, but the screen doesn't draw one. */
  readonly #wallpaper: DesktopWindow;
  #suiteHidden = false;
  #lastId = 0;

  constructor(platform: Platform, eventQueue: EventQueue, displays: VirtualDisplays, suiteProcessId: number) {
    super();
    this.platform = platform;
    this.eventQueue = eventQueue;
    this.displays = displays;
    this.suiteProcessId = suiteProcessId;
    this.#wallpaper = {
      handle: 0x10000,
      processId: suiteProcessId + 1,
      className: platform === 'darwin' ? 'Finder' : 'Progman',
      title: '',
      visible: true,
      own: false,
    };
  }

  get focused(): VirtualWindow | undefined {
    return this.#focused;
  }

  get activeProcess(): number | undefined {
    return this.#activeProcess;
  }

  get suiteHidden(): boolean {
    return this.#suiteHidden;
  }

  nextId(): number {
    this.#lastId += 1;
    return this.#lastId;
  }

  windows(): readonly VirtualWindow[] {
    return this.#windows;
  }

  /** The suite's own windows, the oldest first. */
  suiteWindows(): VirtualWindow[] {
    return this.#windows.filter(({ owner }) => owner === 'suite').sort((one, other) => one.id - other.id);
  }

  /** All windows in stacking order, the lowest first. */
  order(): VirtualWindow[] {
    return stackOrder(this.#windows);
  }

  add(window: VirtualWindow): void {
    this.#windows.push(window);
    this.changes.emit('window', window);
    this.changes.emit('order');
    this.eventQueue.add(() => this.emit('created', window));
  }

  remove(window: VirtualWindow): void {
    const heir = this.#heirOf(window);
    this.#windows = this.#windows.filter((other) => other !== window);
    this.changes.emit('gone', window.id);
    if (this.#focused === window) this.#give(heir);
    if (window.owner === 'suite' && this.suiteWindows().length === 0) {
      this.eventQueue.add(() => this.emit('emptied'));
    }
  }

  raise(window: VirtualWindow, above?: VirtualWindow): void {
    const others = this.#windows.filter((other) => other !== window);
    others.splice(above ? others.indexOf(above) + 1 : others.length, 0, window);
    this.#windows = others;
    this.changes.emit('order');
  }

  /** Focuses a window, or the modal child that blocks it. Returns whether that one has the focus now. */
  focus(window: VirtualWindow): boolean {
    return this.eventQueue.batch(() => {
      const target = this.modalChildOf(window) ?? window;
      if (!target.visible || !target.focusable) return false;
      this.raise(target);
      this.#give(target);
      return true;
    });
  }

  /** Whether another window has got the focus shortly after a time. After a long time the clock was put back instead. */
  hasMovedFocusSince(time: number): boolean {
    return this.#focusedAt > time && this.#focusedAt - time < MAX_DELAY;
  }

  /** Moves the focus on from a window that was hidden or minimized, or gave it up. */
  passOn(window: VirtualWindow): void {
    if (this.#focused === window) this.#give(this.#heirOf(window));
    else this.#tellForeground();
  }

  /** Takes the focus from every window, as a click on the wallpaper does. */
  clearFocus(): void {
    this.eventQueue.batch(() => {
      this.#give(undefined);
      this.#activeProcess = this.#wallpaper.processId;
      this.#tellForeground();
    });
  }

  /** Gives the focus to the topmost window of an application. */
  activate(processId: number): boolean {
    return this.eventQueue.batch(() => {
      if (processId === this.suiteProcessId && this.#suiteHidden) this.hideSuite(false);
      const able = this.order().filter(
        (window) => window.processId === processId && window.visible && window.focusable,
      );
      for (const window of able) this.raise(window);
      const top = able.findLast(({ clicks }) => clicks === 'taken') ?? able.at(-1);
      if (this.platform !== 'darwin') return top !== undefined && this.focus(top);
      this.#activeProcess = processId;
      if (top) this.focus(top);
      else this.#give(undefined);
      return true;
    });
  }

  /** Takes the foreground from the suite and gives it to the application behind it. */
  deactivateSuite(): boolean {
    const holds = this.#focused?.owner === 'suite' || this.#activeProcess === this.suiteProcessId;
    if (!holds) return false;
    const behind = this.order().findLast((window) => window.owner !== 'suite' && window.visible && window.focusable);
    if (behind) this.focus(behind);
    else this.clearFocus();
    return true;
  }

  hideSuite(hidden: boolean): void {
    if (hidden === this.#suiteHidden) return;
    this.eventQueue.batch(() => {
      this.#suiteHidden = hidden;
      for (const window of this.suiteWindows()) this.changes.emit('window', window);
      this.changes.emit('desktop');
      if (hidden) this.deactivateSuite();
    });
  }

  modalChildOf(window: VirtualWindow): VirtualWindow | undefined {
    const child = this.#windows.findLast((other) => other.modal && other.parent === window && other.visible);
    return child && (this.modalChildOf(child) ?? child);
  }

  foreground(): DesktopWindow | undefined {
    if (!this.#focused && this.#activeProcess === this.#wallpaper.processId) return this.#wallpaper;
    if (this.platform !== 'darwin') return this.#focused && describe(this.#focused);
    const active = (window: VirtualWindow) => window.processId === this.#activeProcess && window.visible;
    const front =
      this.#focused && active(this.#focused)
        ? this.#focused
        : this.order().findLast((window) => active(window) && window.type !== 'panel');
    return front && describe(front);
  }

  byHandle(handle: WindowHandle): VirtualWindow | undefined {
    return this.#windows.find((window) => window.handle === handle);
  }

  /** Describes a window of any application as the system would. */
  describe(handle: WindowHandle): DesktopWindow | undefined {
    if (handle === this.#wallpaper.handle) return this.#wallpaper;
    const window = this.byHandle(handle);
    return window && describe(window);
  }

  byId(id: number): VirtualWindow | undefined {
    return this.#windows.find((window) => window.id === id);
  }

  topmostAt(point: Point): VirtualWindow | undefined {
    return this.order().findLast((window) => window.visible && containsPoint(window.bounds(), point));
  }

  #heirOf(window: VirtualWindow): VirtualWindow | undefined {
    return nextFocus(this.order(), window, this.platform, this.#activeProcess);
  }

  #give(next: VirtualWindow | undefined): void {
    const previous = this.#focused;
    this.#focused = next;
    // A panel gets the keyboard focus, but doesn't make its application the active one.
    if (next && !(this.platform === 'darwin' && next.type === 'panel')) this.#activeProcess = next.processId;
    if (!next && this.platform !== 'darwin') this.#activeProcess = undefined;
    if (next?.flashing) next.flash(false);
    if (previous !== next) {
      this.#focusedAt = Date.now();
      for (const window of [previous, next]) if (window && !window.destroyed) this.changes.emit('window', window);
      if (previous) this.#tellFocus(previous, false);
      if (next) this.#tellFocus(next, true);
    }
    this.changes.emit('focus');
    this.#tellForeground();
  }

  #tellFocus(window: VirtualWindow, focused: boolean): void {
    this.eventQueue.add(() => {
      if (window.destroyed) return;
      window.focusedView.emit(focused ? 'focus' : 'blur');
      window.emit(focused ? 'focus' : 'blur');
      if (window.owner === 'suite') this.emit(focused ? 'window-focused' : 'window-blurred', window);
    });
  }

  #tellForeground(): void {
    const now = this.foreground();
    if (now?.handle === this.#foreground?.handle && now?.processId === this.#foreground?.processId) return;
    this.#foreground = now;
    this.eventQueue.add(() => this.emit('foreground-changed', now));
  }
}

function describe(window: VirtualWindow): DesktopWindow {
  return {
    handle: window.handle,
    processId: window.processId,
    className: window.className,
    title: window.title,
    visible: window.visible,
    own: window.isOfSuite,
  };
}
