import { Emitter, keepInside, middleOf, overlaps, type Rect, type Size, sameRect } from '#common';
import {
  type Clicks,
  defaultTraits,
  type Level,
  pickTraits,
  type ResizeEdge,
  type ShellWindow,
  type View,
  type ViewOptions,
  type WindowEvents,
  type WindowOptions,
  type WindowTraits,
} from '#platform/shell';
import { headHeight, type WindowOwner } from '#platform/shell/wire';
import { PreventableEvent } from '../event-queue.ts';
import type { DesktopState } from './desktop-state.ts';
import { definedOnly, limitSize, resizeByEdge, roundRect } from './sizing.ts';
import type { VirtualView } from './view.ts';

export interface Owner {
  owner: WindowOwner;
  processId: number;
  className: string;
}

export type CreateView = (window: VirtualWindow, options: ViewOptions) => VirtualView;

/** How long the screen animates a change of bounds, and a little more. */
const animationTime = 300;

type Extent = 'normal' | 'maximized' | 'full-screen';

const defaultSize = { width: 800, height: 600 };

/** A window as plain state. Each change is reported to the desktop, which updates the screen. */
export class VirtualWindow extends Emitter<WindowEvents> implements ShellWindow {
  readonly id: number;
  readonly handle: number;
  readonly owner: Owner['owner'];
  readonly processId: number;
  readonly className: string;
  readonly frame: boolean;
  readonly transparent: boolean;
  readonly type: 'normal' | 'panel';
  readonly modal: boolean;
  readonly parent: VirtualWindow | undefined;
  readonly page: VirtualView;
  destroyed = false;
  flashing = false;
  readonly #desktop: DesktopState;
  readonly #createView: CreateView;
  /** All views created for this window. Those that aren't attached are loaded and run too. */
  readonly #views = new Set<VirtualView>();
  #attached: readonly VirtualView[] = [];
  #focusedView: VirtualView;
  #traits: WindowTraits;
  #bounds: Rect;
  #normalBounds: Rect;
  #extent: Extent = 'normal';
  /** Whether to maximize the window again when it leaves full screen. */
  #returnsMaximized = false;
  #shown = false;
  #minimized = false;
  #zoomAction: (() => void) | undefined;
  #animatedAt = Number.NEGATIVE_INFINITY;

  constructor(desktop: DesktopState, options: WindowOptions, owner: Owner, createView: CreateView) {
    super();
    this.#desktop = desktop;
    this.#createView = createView;
    this.id = desktop.nextId();
    // Like the handles of real windows: even, and never small.
    this.handle = 0x10000 + this.id * 2;
    ({ owner: this.owner, processId: this.processId, className: this.className } = owner);
    this.frame = options.frame ?? true;
    this.transparent = options.transparent ?? false;
    this.type = options.type ?? 'normal';
    this.modal = options.modal ?? false;
    this.parent = options.parent as VirtualWindow | undefined;
    this.#traits = { ...defaultTraits, ...pickTraits(options) };
    this.#bounds = this.#firstBounds(options);
    this.#normalBounds = this.#bounds;
    this.page = createView(this, options.page ?? {});
    this.#focusedView = this.page;
    this.page.on('title-changed', (title) => this.#takeTitle(title));
    this.page.once('load-finished', () => this.#desktop.eventQueue.add(() => this.emit('ready-to-show')));
  }

  get isOfSuite(): boolean {
    return this.owner === 'suite' || this.owner === 'developer-tools';
  }

  /** Whether the screen is animating the window to its new bounds. */
  get animated(): boolean {
    return performance.now() - this.#animatedAt < animationTime;
  }

  get parentId(): number | undefined {
    return this.parent?.id;
  }

  get title(): string {
    return this.#traits.title;
  }

  get level(): Level {
    return this.#traits.level;
  }

  get clicks(): Clicks {
    return this.#traits.clicks;
  }

  get focusable(): boolean {
    return this.#traits.focusable && this.#traits.enabled;
  }

  get blocked(): boolean {
    return !this.#traits.enabled || this.#desktop.modalChildOf(this) !== undefined;
  }

  get visible(): boolean {
    const hiddenWithSuite = this.isOfSuite && this.#desktop.suiteHidden;
    return this.#shown && !this.#minimized && !this.destroyed && !hiddenWithSuite && !this.parent?.isMinimized();
  }

  get focusedView(): VirtualView {
    return this.#focusedView;
  }

  traits(): WindowTraits {
    return { ...this.#traits };
  }

  change(traits: Partial<WindowTraits>): void {
    if (this.destroyed) return;
    this.#desktop.eventQueue.batch(() => {
      const wasFocusable = this.focusable;
      this.#traits = { ...this.#traits, ...pickTraits(traits) };
      this.#touch();
      if (traits.level) this.#desktop.changes.emit('order');
      // On macOS a focused window stays focused when it becomes unfocusable.
      if (wasFocusable && !this.focusable && this.#desktop.platform !== 'darwin') this.#desktop.passOn(this);
    });
  }

  bounds(): Rect {
    return { ...this.#bounds };
  }

  setBounds(bounds: Partial<Rect>, { animate = false }: { animate?: boolean } = {}): void {
    const wanted = roundRect({ ...this.#bounds, ...definedOnly(bounds) });
    if (this.destroyed || sameRect(wanted, this.#bounds)) return;
    this.#animatedAt = animate && this.#desktop.platform === 'darwin' ? performance.now() : Number.NEGATIVE_INFINITY;
    this.#desktop.eventQueue.batch(() => {
      if (this.#extent === 'maximized') this.#setExtent('normal', wanted);
      else this.#place({ ...wanted, ...limitSize(wanted, this.#traits) });
    });
  }

  contentBounds(): Rect {
    const head = this.#headHeight();
    return { ...this.#bounds, y: this.#bounds.y + head, height: Math.max(0, this.#bounds.height - head) };
  }

  setContentSize({ width, height }: Size): void {
    this.setBounds({ width, height: height + this.#headHeight() });
  }

  normalBounds(): Rect {
    return { ...this.#normalBounds };
  }

  center(): void {
    this.setBounds(middleOf(this.#desktop.displays.matching(this.#bounds).workArea, this.#bounds));
  }

  isVisible(): boolean {
    return this.visible;
  }

  isFocused(): boolean {
    return this.#desktop.focused === this;
  }

  isMinimized(): boolean {
    return this.#minimized;
  }

  isMaximized(): boolean {
    return this.#extent === 'maximized';
  }

  isFullScreen(): boolean {
    return this.#extent === 'full-screen';
  }

  isOnActiveSpace(): boolean {
    return true;
  }

  show(): void {
    this.#desktop.eventQueue.batch(() => {
      this.#appear();
      this.focus();
    });
  }

  showInactive(): void {
    this.#desktop.eventQueue.batch(() => {
      this.#appear();
      this.moveTop();
    });
  }

  hide(): void {
    if (!this.#shown || this.destroyed) return;
    this.#desktop.eventQueue.batch(() => {
      this.#shown = false;
      this.#touch();
      this.#say('hide');
      this.#desktop.passOn(this);
    });
  }

  /** Does nothing while the window is hidden or minimized. */
  focus(): void {
    if (this.visible) this.#desktop.focus(this);
  }

  blur(): void {
    this.#desktop.eventQueue.batch(() => this.#desktop.passOn(this));
  }

  minimize(): void {
    if (this.#minimized || this.destroyed) return;
    this.#desktop.eventQueue.batch(() => {
      this.#minimized = true;
      this.#touch();
      this.#say('minimize');
      this.#desktop.passOn(this);
    });
  }

  restore(): void {
    if (!this.#minimized || this.destroyed) return;
    this.#desktop.eventQueue.batch(() => {
      this.#minimized = false;
      this.#touch();
      this.#say('restore');
      this.focus();
    });
  }

  maximize(): void {
    this.#desktop.eventQueue.batch(() => {
      if (this.#minimized) this.restore();
      this.#setExtent('maximized', this.#desktop.displays.matching(this.#bounds).workArea);
      if (!this.#shown) this.showInactive();
    });
  }

  unmaximize(): void {
    if (this.isMaximized()) this.#desktop.eventQueue.batch(() => this.#setExtent('normal', this.#normalBounds));
  }

  setFullScreen(on: boolean): void {
    if (on === this.isFullScreen()) return;
    this.#desktop.eventQueue.batch(() => {
      const { bounds, workArea } = this.#desktop.displays.matching(this.#bounds);
      if (on) {
        this.#returnsMaximized = this.isMaximized();
        this.#setExtent('full-screen', bounds);
      } else if (this.#returnsMaximized) this.#setExtent('maximized', workArea);
      else this.#setExtent('normal', this.#normalBounds);
    });
  }

  moveTop(): void {
    if (!this.destroyed) this.#desktop.raise(this);
  }

  moveAbove(other: ShellWindow): void {
    if (!this.destroyed && !other.destroyed) this.#desktop.raise(this, other as VirtualWindow);
  }

  close(): void {
    if (this.destroyed) return;
    const event = new PreventableEvent();
    this.emit('close', event);
    if (!event.prevented) this.destroy();
  }

  destroy(): void {
    if (this.destroyed) return;
    this.#desktop.eventQueue.batch(() => {
      for (const child of this.#desktop.windows().filter(({ parent }) => parent === this)) child.destroy();
      this.destroyed = true;
      this.#say('closed');
      this.#desktop.remove(this);
      for (const view of [...this.#views, this.page]) view.destroy();
    });
  }

  views(): readonly VirtualView[] {
    return this.#attached;
  }

  /**
   * All pages that the screen must keep loaded: the window's own, the attached views from the lowest up, and the
   * unattached ones.
   */
  allViews(): readonly VirtualView[] {
    return [this.page, ...this.#attached, ...[...this.#views].filter((view) => !this.#attached.includes(view))];
  }

  createView(options: ViewOptions): VirtualView {
    const view = this.#createView(this, options);
    this.#views.add(view);
    view.once('destroyed', () => {
      this.#views.delete(view);
      if (!this.destroyed) this.detachView(view);
    });
    return view;
  }

  attachView(view: View, options?: { beneath?: boolean }): void {
    const own = view as VirtualView;
    if (!this.#views.has(own)) throw new Error(`View ${view.id} belongs to another window, or is gone`);
    const others = this.#attached.filter((other) => other !== own);
    this.#attached = options?.beneath ? [own, ...others] : [...others, own];
    this.#touch();
  }

  detachView(view: View): void {
    this.#attached = this.#attached.filter((other) => other !== view);
    if (this.#focusedView === view) this.focusView(this.page);
    this.#touch();
  }

  /** Chooses the page that has the keyboard while the window is focused. */
  focusView(view: VirtualView): void {
    const previous = this.#focusedView;
    if (previous === view || this.destroyed) return;
    this.#focusedView = view;
    if (!this.isFocused()) return;
    this.#desktop.changes.emit('focus');
    this.#desktop.eventQueue.add(() => {
      previous.emit('blur');
      view.emit('focus');
    });
  }

  setZoomAction(action: (() => void) | undefined): void {
    this.#zoomAction = action;
  }

  flash(on: boolean): void {
    this.flashing = on && !this.isFocused();
    this.#touch();
  }

  /** Called when the user presses the zoom button of the frame. */
  zoom(): void {
    if (this.#zoomAction) this.#zoomAction();
    else if (this.isFullScreen()) this.setFullScreen(false);
    else if (this.isMaximized()) this.unmaximize();
    else if (this.#traits.maximizable) this.maximize();
  }

  /** Called while the user drags an edge. */
  resizeByHand(wanted: Rect, edge: ResizeEdge, done: boolean): void {
    if (!this.#traits.resizable || this.destroyed) return;
    const bounds = roundRect(resizeByEdge(this.#bounds, wanted, edge, { ...this.#traits, head: this.#headHeight() }));
    const event = new PreventableEvent();
    if (!sameRect(bounds, this.#bounds)) this.emit('will-resize', event, bounds, edge);
    this.#desktop.eventQueue.batch(() => {
      if (!event.prevented) this.setBounds(bounds);
      // The screen may have drawn the refused bounds already, so have it redraw the window.
      else this.#touch();
      if (done) this.#say('resized');
    });
  }

  /**
   * Called when displays were added, removed or changed. A maximized or full-screen window fills its display again, a
   * window with a frame is kept fully visible, and one that lies on no display is brought back.
   */
  fitToDisplays(): void {
    const display = this.#desktop.displays.matching(this.#bounds);
    if (this.#extent === 'maximized') this.#place(display.workArea);
    else if (this.#extent === 'full-screen') this.#place(display.bounds);
    else if (this.frame) this.#place(keepInside(this.#bounds, display.workArea));
    else this.bringBack();
  }

  /** Moves a window that lies on no display to the nearest one. */
  bringBack(): void {
    const { displays } = this.#desktop;
    if (displays.all().some(({ bounds }) => overlaps(bounds, this.#bounds))) return;
    this.#desktop.eventQueue.batch(() =>
      this.#place(keepInside(this.#bounds, displays.matching(this.#bounds).workArea)),
    );
  }

  #appear(): void {
    if (this.destroyed) return;
    if (this.#minimized) {
      this.#minimized = false;
      this.#say('restore');
    }
    if (!this.#shown) {
      this.#shown = true;
      this.#say('show');
    }
    this.#touch();
  }

  #setExtent(extent: Extent, bounds: Rect): void {
    const before = this.#extent;
    if (this.destroyed || (before === extent && sameRect(bounds, this.#bounds))) return;
    if (before === 'normal') this.#normalBounds = this.#bounds;
    this.#extent = extent;
    this.#place(bounds);
    if (before === extent) return;
    if (before === 'full-screen') this.#say('leave-full-screen');
    if (before === 'maximized') this.#say('unmaximize');
    if (extent === 'maximized') this.#say('maximize');
    if (extent === 'full-screen') this.#say('enter-full-screen');
  }

  #place(bounds: Rect): void {
    const before = this.#bounds;
    this.#bounds = { ...bounds };
    if (this.#extent === 'normal') this.#normalBounds = this.#bounds;
    this.#touch();
    if (before.x !== bounds.x || before.y !== bounds.y) this.#say('move');
    if (before.width !== bounds.width || before.height !== bounds.height) this.#say('resize');
  }

  #firstBounds({ bounds, contentSize }: WindowOptions): Rect {
    const size = contentSize
      ? { width: contentSize.width, height: contentSize.height + this.#headHeight() }
      : { ...defaultSize, ...definedOnly(bounds ?? {}) };
    const { width, height } = limitSize(size, this.#traits);
    const middle = middleOf(this.#desktop.displays.primary().workArea, { width, height });
    return roundRect({ x: bounds?.x ?? middle.x, y: bounds?.y ?? middle.y, width, height });
  }

  #headHeight(): number {
    return headHeight(this.#desktop.platform, {
      frame: this.frame,
      fullScreen: this.isFullScreen(),
      owner: this.owner,
    });
  }

  #takeTitle(title: string): void {
    const event = new PreventableEvent();
    this.emit('title-change', event, title);
    if (!event.prevented) this.change({ title });
  }

  #touch(): void {
    if (!this.destroyed) this.#desktop.changes.emit('window', this);
  }

  #say(name: Exclude<keyof WindowEvents, 'close' | 'will-resize' | 'title-change'>): void {
    this.#desktop.eventQueue.add(() => this.emit(name));
  }
}
