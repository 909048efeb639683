/*
 * Keeps the state of Electron-like windows in memory, with a browser page for each. A
 * `BrowserWindow` enters `windows` when it is made and leaves it in `destroy`. After construction
 * its bounds change only in `setBounds`, which has `#fit` pass size and scale on to the page, and
 * changes of state emit their events synchronously. Callers of the constructor get the `strict`
 * proxy, while the map holds the object itself.
 */
import { EventEmitter } from 'node:events';
import type { BrowserWindowConstructorOptions, BrowserWindow as Real, Rectangle, WebPreferences } from 'electron';
import { readiness } from './ready.ts';
import { display } from './screen.ts';
import { cancellable, type Only, strict } from './strict.ts';
import { WebContents } from './web-contents.ts';

/** In the order in which they were made. */
export const windows = new Map<number, BrowserWindow>();

/** Setters whose last value is recorded for the tests. */
const plainSetters = [
  'setTitle',
  'setIcon',
  'setHasShadow',
  'setResizable',
  'setMovable',
  'setMinimizable',
  'setMaximizable',
  'setFullScreenable',
  'setClosable',
  'setFocusable',
  'setSkipTaskbar',
  'setAspectRatio',
  'setMinimumSize',
  'setMaximumSize',
  'setBackgroundColor',
  'setVisibleOnAllWorkspaces',
  'flashFrame',
] as const satisfies readonly (keyof Real)[];

let lastId = 0;

export class BrowserWindow extends EventEmitter {
  static getFocusedWindow(): BrowserWindow | null {
    return [...windows.values()].find((window) => window.isFocused()) ?? null;
  }

  readonly id = ++lastId;
  readonly webContents: WebContents;
  readonly views: WebContentsView[] = [];
  /**
   * Maps a setter's name to the list of its last arguments: `setTitle('One')` leaves `['One']`
   * under `setTitle`.
   */
  readonly set: Record<string, unknown> = {};
  readonly options: BrowserWindowConstructorOptions;
  readonly contentView = {
    addChildView: (view: WebContentsView, at = this.views.length) => {
      // Moves a view that is already there instead of listing it twice. With the views one and
      // two, adding one again has `at` = 2; the removal leaves only two, and `splice` puts one at
      // the end.
      this.contentView.removeChildView(view);
      this.views.splice(at, 0, view);
      this.#fit();
    },
    removeChildView: (view: WebContentsView) => {
      const at = this.views.indexOf(view);
      // Without the check, the -1 of an unknown view would remove the last one.
      if (at >= 0) this.views.splice(at, 1);
    },
  };
  clicks: 'taken' | 'through' | 'through-with-moves' = 'taken';
  level: readonly [name: string, relative: number] | undefined;
  opacity = 1;
  #bounds: Rectangle;
  /**
   * The bounds to go back to from maximized or full screen.
   */
  #normal: Rectangle;
  #isVisible = false;
  #isFocused = false;
  #isMinimized = false;
  #extent: 'normal' | 'maximized' | 'full-screen' = 'normal';
  #isGone = false;

  constructor(options: BrowserWindowConstructorOptions = {}) {
    super();
    readiness.require('BrowserWindow');
    // Electron treats undefined as false, so the window would have no frame, for example.
    const missing = Object.entries(options).find(([, value]) => value === undefined);
    if (missing) throw new TypeError(`The option "${missing[0]}" is given without a value`);
    this.options = options;
    const { workArea } = display();
    const { width = 800, height = 600 } = options;
    // Without a position the window is centred in the first display's work area: 800 by 600 in
    // 1600 by 852 gives x = 400 and y = 126.
    const x = options.x ?? Math.round(workArea.x + (workArea.width - width) / 2);
    const y = options.y ?? Math.round(workArea.y + (workArea.height - height) / 2);
    this.#bounds = { x, y, width, height };
    // Both fields can share one object because bounds are replaced, not changed in place.
    this.#normal = this.#bounds;
    this.webContents = new WebContents(options.webPreferences);
    this.webContents.once('did-finish-load', () => this.emit('ready-to-show'));
    this.webContents.on('page-title-updated', (event, title) => this.emit('page-title-updated', event, title));
    windows.set(this.id, this);
    this.#fit();
    const target = strict('BrowserWindow', this);
    for (const name of plainSetters) {
      // Defined on the object itself, where the proxy made above finds them, as it looks members
      // up at each access.
      Object.defineProperty(this, name, {
        configurable: true,
        value: (...args: unknown[]) => {
          this.set[name] = args;
        },
      });
    }
    // biome-ignore lint/correctness/noConstructorReturn: the window itself is what must be strict
    return target;
  }

  isDestroyed(): boolean {
    return this.#isGone;
  }

  getNativeWindowHandle(): Buffer {
    const handle = Buffer.alloc(8);
    // The same number as in `getMediaSourceId`, so the two can be matched: window 1 has 0x10002
    // here and `window:65538:0` there.
    handle.writeUInt32LE(0x10000 + 2 * this.id);
    return handle;
  }

  getMediaSourceId(): string {
    return `window:${0x10000 + 2 * this.id}:0`;
  }

  getBounds(): Rectangle {
    return { ...this.#bounds };
  }

  getContentBounds(): Rectangle {
    return { ...this.#bounds };
  }

  getNormalBounds(): Rectangle {
    return { ...this.#normal };
  }

  /**
   * Sides left out keep their values, but a side given as undefined throws. All values are checked
   * before anything changes.
   */
  setBounds(bounds: Partial<Rectangle>): void {
    for (const value of Object.values(bounds)) if (!Number.isInteger(value)) throw new TypeError('No whole number');
    const before = this.#bounds;
    this.#bounds = { ...before, ...bounds };
    // `#extend` sets the extent before it calls this, so maximized or full-screen bounds don't
    // overwrite the normal ones.
    if (this.#extent === 'normal') this.#normal = this.#bounds;
    const { x, y, width, height } = this.#bounds;
    if (x !== before.x || y !== before.y) this.emit('move');
    const isResized = width !== before.width || height !== before.height;
    // A move to another display can change the scale factor, so the page is fitted even if the
    // size stays the same.
    if (isResized || display(before) !== display(this.#bounds)) this.#fit();
    if (isResized) this.emit('resize');
  }

  setContentSize(width: number, height: number): void {
    this.setBounds({ width, height });
  }

  center(): void {
    const { workArea } = display();
    const { width, height } = this.#bounds;
    this.setBounds({
      x: Math.round(workArea.x + (workArea.width - width) / 2),
      y: Math.round(workArea.y + (workArea.height - height) / 2),
    });
  }

  isVisible(): boolean {
    return this.#isVisible;
  }

  isFocused(): boolean {
    return this.#isFocused;
  }

  isMinimized(): boolean {
    return this.#isMinimized;
  }

  isMaximized(): boolean {
    return this.#extent === 'maximized';
  }

  isFullScreen(): boolean {
    return this.#extent === 'full-screen';
  }

  show(): void {
    this.showInactive();
    this.focus();
  }

  /**
   * Shows the window without focus; one that is already visible emits nothing.
   */
  showInactive(): void {
    if (this.#isVisible) return;
    this.#isVisible = true;
    this.emit('show');
  }

  hide(): void {
    if (!this.#isVisible) return;
    this.#isVisible = false;
    this.emit('hide');
    this.blur();
  }

  /** The system shows a window that gets the focus. */
  focus(): void {
    this.showInactive();
    // A window that can't be focused has been shown by now, but gets neither the focus nor the
    // event.
    if (this.options.focusable === false || this.#isFocused) return;
    // The others lose the focus first, so their `blur` comes before this window's `focus`.
    for (const other of windows.values()) if (other.id !== this.id) other.blur();
    this.#isFocused = true;
    this.webContents.focus();
    this.emit('focus');
  }

  blur(): void {
    if (!this.#isFocused) return;
    this.#isFocused = false;
    this.webContents.emit('blur');
    this.emit('blur');
  }

  /**
   * The window still counts as visible, so code that draws the desktop must ask `isMinimized` too.
   */
  minimize(): void {
    this.#isMinimized = true;
    this.emit('minimize');
    this.blur();
  }

  restore(): void {
    if (!this.#isMinimized) return;
    this.#isMinimized = false;
    this.emit('restore');
    // Also shows the window if it was hidden while minimized.
    this.focus();
  }

  maximize(): void {
    this.showInactive();
    // The work area leaves the taskbar free, whereas full screen takes the whole bounds of the
    // display.
    this.#extend('maximized', display(this.#bounds).workArea, 'maximize');
  }

  unmaximize(): void {
    if (this.isMaximized()) this.#extend('normal', this.#normal, 'unmaximize');
  }

  setFullScreen(on: boolean): void {
    if (on === this.isFullScreen()) return;
    if (on) this.#extend('full-screen', display(this.#bounds).bounds, 'enter-full-screen');
    else this.#extend('normal', this.#normal, 'leave-full-screen');
  }

  setOpacity(opacity: number): void {
    this.opacity = opacity;
  }

  setIgnoreMouseEvents(ignores: boolean, { forward = false }: { forward?: boolean } = {}): void {
    // `forward` counts only while clicks are ignored: true with `forward` gives
    // `through-with-moves`, and false gives `taken` either way.
    this.clicks = ignores ? (forward ? 'through-with-moves' : 'through') : 'taken';
  }

  setAlwaysOnTop(isOnTop: boolean, name = 'floating', relative = 0): void {
    // Turned on without a name or number, this gives `['floating', 0]`, which `chromeScreen`
    // paints above windows without a level.
    this.level = isOnTop ? [name, relative] : undefined;
  }

  moveTop(): void {}

  moveAbove(_source: string): void {}

  /**
   * A listener can keep the window open with `preventDefault`; `destroy` doesn't ask.
   */
  close(): void {
    const event = cancellable();
    this.emit('close', event);
    if (!event.defaultPrevented) this.destroy();
  }

  destroy(): void {
    if (this.#isGone) return;
    // Comes before `#isGone` is set, so listeners of `blur` can still use the window. Listeners of
    // `closed` find it destroyed and gone from `windows`.
    this.blur();
    this.#isGone = true;
    windows.delete(this.id);
    this.webContents.close();
    this.emit('closed');
  }

  /**
   * The bounds change before the event, so `move` and `resize` come before `maximize` and its
   * like, whose listeners see the new bounds.
   */
  #extend(extent: 'normal' | 'maximized' | 'full-screen', bounds: Rectangle, event: string): void {
    this.#extent = extent;
    this.setBounds(bounds);
    this.emit(event);
  }

  #fit(): void {
    const { scaleFactor } = display(this.#bounds);
    this.webContents.resize({ ...this.#bounds, scaleFactor });
  }
}

type Own =
  keyof EventEmitter | 'views' | 'set' | 'options' | 'clicks' | 'level' | 'opacity' | 'contentView' | 'webContents';
export type CheckedBrowserWindow = Only<Real, Omit<BrowserWindow, Own>>;

export class WebContentsView {
  readonly webContents: WebContents;
  /**
   * Empty until `setBounds`; the page itself is 1 by 1 until then.
   */
  #bounds: Rectangle = { x: 0, y: 0, width: 0, height: 0 };
  #isVisible = true;

  constructor({ webPreferences }: { webPreferences?: WebPreferences } = {}) {
    // Isolation is on unless the caller's preferences say otherwise, as they are spread last.
    // `sandbox` has no default here, so a view made without it throws.
    this.webContents = new WebContents({ contextIsolation: true, ...webPreferences });
  }

  getBounds(): Rectangle {
    return { ...this.#bounds };
  }

  setBounds(bounds: Rectangle): void {
    this.#bounds = bounds;
    this.webContents.resize({ ...bounds, scaleFactor: 1 });
  }

  getVisible(): boolean {
    return this.#isVisible;
  }

  setVisible(isVisible: boolean): void {
    this.#isVisible = isVisible;
  }

  setBackgroundColor(_color: string): void {}
}
