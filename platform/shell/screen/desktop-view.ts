import { centerOf, type Point, type Rect } from '#common';
import type { Display } from '#platform/shell';
import {
  type Accelerator,
  type DrawnDesktop,
  type DrawnWindow,
  endsBrowserPage,
  type FromFrame,
  type FromScreen,
  type ToScreen,
} from '#platform/shell/wire';
import { showAbout } from './about.ts';
import { acceleratorsOf } from './accelerators.ts';
import { type Answers, answerQuestion } from './answers.ts';
import { ScreenCapture } from './capture.ts';
import { CoveredPages } from './covered-pages.ts';
import { desktopMenu } from './desktop-menu.ts';
import { displayAt, drawDisplays, fitDesktop } from './displays.ts';
import { element } from './element.ts';
import { KeyboardFocus } from './focus.ts';
import { LockScreen } from './lock-screen.ts';
import { Menus } from './menu.ts';
import { menuEntries } from './menu-entries.ts';
import { NotificationCard } from './notification.ts';
import { PointerForwarding } from './pointer-forwarding.ts';
import { askWhereToSave } from './save-dialog.ts';
import { SystemBars } from './system-bars.ts';
import type { ViewFrame } from './view-frame.ts';
import { WindowFrame, type WindowHost } from './window-frame.ts';

/** Minimum time between two reports of the pointer's position, which only tell on which display the user works. */
const cursorPace = 100;

/** The desktop with everything on it, drawn from what the main process sends. */
export class DesktopView {
  readonly #ground = element('div', { className: 'ground' });
  readonly #box = element('div', { className: 'desktop' }, this.#ground);
  readonly #screen = element('main', { className: 'screen' }, this.#box);
  readonly #tell: (message: FromScreen) => void;
  readonly #windows = new Map<number, WindowFrame>();
  readonly #menus = new Menus(this.#box, () => this.#focus.restore());
  readonly #focus = new KeyboardFocus(
    (view) => this.#find(view)?.window.drawn.focused === true,
    () => this.#lock.isShown,
  );
  readonly #pointerForwarding = new PointerForwarding(() => this.#windows.values());
  readonly #coveredPages = new CoveredPages();
  readonly #capture = new ScreenCapture({
    regionOf: (display) => this.#rectOf(this.#display(display).bounds),
    displayElement: (display) => this.#ground.querySelector(`[data-display="${display}"]`) ?? undefined,
    windowElement: (window) => this.#windows.get(window)?.surface,
    windowIcon: (window) => this.#windows.get(window)?.iconAddress ?? '',
  });
  readonly #lock: LockScreen;
  readonly #notification: NotificationCard;
  #desktop: DrawnDesktop | undefined;
  #systemBars: SystemBars | undefined;
  #accelerators: readonly Accelerator[] = [];
  #order: readonly number[] = [];
  #scale = 1;
  #cursorToldAt = 0;

  constructor(root: HTMLElement, tell: (message: FromScreen) => void) {
    this.#tell = tell;
    this.#notification = new NotificationCard(this.#box, tell);
    this.#lock = new LockScreen(this.#box, tell, () => this.#focus.restore());
    root.append(this.#screen);
    this.#ground.addEventListener('pointerdown', () => tell({ type: 'press-desktop' }));
    this.#screen.addEventListener('contextmenu', (event) => {
      if (isField(event.target)) return;
      event.preventDefault();
      if (this.#ground.contains(event.target as Node)) this.#openDesktopMenu(this.#placeOf(event));
    });
    // A press outside the pages must not take the keyboard focus from them.
    this.#screen.addEventListener('mousedown', (event) => {
      if (!isField(event.target) && !this.#ground.contains(event.target as Node)) event.preventDefault();
    });
    this.#screen.addEventListener('keydown', (event) => {
      if (event.key === 'F6' || event.key === 'Escape') this.#focus.restore();
    });
    window.addEventListener('keydown', (event) => endsBrowserPage(event) && event.preventDefault(), true);
    window.addEventListener('pointerdown', (event) => this.#menus.pressed(event.target), true);
    window.addEventListener('pointermove', (event) => this.#pointerAt(this.#placeOf(event)));
    window.addEventListener('message', (event) => this.#hearFrame(event));
  }

  hear(message: ToScreen): void {
    if (message.type === 'desktop') this.#draw(message.desktop);
    if (message.type === 'window') this.#drawWindow(message.window);
    if (message.type === 'window-gone') this.#forget(message.id);
    if (message.type === 'order') this.#stack(message.ids);
    if (message.type === 'menu') this.#openMenu(message.items, message.at);
    if (message.type === 'ask') void answerQuestion(message, this.#answers).then(this.#tell);
    if (message.type === 'about' && this.#desktop) showAbout(this.#box, this.#desktop, () => this.#focus.restore());
    if (message.type === 'focus-view') this.#focusView(message.window, message.view);
    this.#coverPages();
  }

  /** Fits the desktop into the browser window. */
  fit(): void {
    if (this.#desktop) this.#scale = fitDesktop(this.#screen, this.#box, this.#desktop.displays);
  }

  /** Removes all windows, which ends their pages. */
  clear(): void {
    this.#screen.remove();
    this.#windows.clear();
  }

  #draw(desktop: DrawnDesktop): void {
    this.#desktop = desktop;
    document.documentElement.dataset.language = desktop.language;
    const { platform, dark, locked, displays, applicationIcon } = desktop;
    this.#box.dataset.platform = platform;
    this.#box.dataset.theme = dark ? 'dark' : 'light';
    showPageIcon(applicationIcon);
    drawDisplays(this.#ground, displays);
    this.#capture.displaysChanged(displays.map(({ id }) => id));
    this.fit();
    this.#systemBars ??= new SystemBars(platform, {
      tell: this.#tell,
      openMenu: (menu) => this.#menus.open(menu),
      openDesktopMenu: (at, owner) => this.#openDesktopMenu(at, owner),
      placeOf: (box) => this.#placeOfBox(box),
    });
    if (!this.#systemBars.layer.isConnected) this.#box.append(this.#systemBars.layer);
    this.#notification.draw(desktop);
    this.#lock.draw(locked, displays);
    this.#shareAccelerators(acceleratorsOf(desktop.applicationMenu ?? [], platform));
    this.#windowsChanged();
    this.#stack();
  }

  /** Sends the accelerators of the application's menu to the pages, because those get the keys. */
  #shareAccelerators(accelerators: readonly Accelerator[]): void {
    if (accelerators.length + this.#accelerators.length === 0) return;
    this.#accelerators = accelerators;
    for (const { drawn, views } of this.#windows.values()) {
      if (drawn.owner !== 'suite') continue;
      for (const view of views.values()) view.tell({ tessaro: 'accelerators', accelerators });
    }
  }

  /**
   * Whether a page may choose an entry: it must be in a menu of its application and have an accelerator. A page could
   * send any number.
   */
  #hasKeysOf(window: WindowFrame, choice: number): boolean {
    return window.drawn.owner === 'suite' && this.#accelerators.some((accelerator) => accelerator.choice === choice);
  }

  #drawWindow(drawn: DrawnWindow): void {
    let window = this.#windows.get(drawn.id);
    if (!window) {
      window = new WindowFrame(drawn, this.#windowHost());
      this.#windows.set(drawn.id, window);
      this.#box.append(window.element);
    }
    const wasFocused = window.drawn.focused;
    window.draw(drawn);
    if (wasFocused && !drawn.focused) for (const view of window.views.values()) this.#focus.lost(view);
    this.#windowsChanged();
    this.#stack();
  }

  #forget(id: number): void {
    this.#windows.get(id)?.element.remove();
    this.#windows.delete(id);
    this.#capture.windowGone(id);
    this.#windowsChanged();
  }

  #focusView(id: number, viewId: number): void {
    const window = this.#windows.get(id);
    const view = window?.views.get(viewId);
    // If the user pressed a field of the window's frame, that one keeps the focus.
    if (!window || (isField(document.activeElement) && window.element.contains(document.activeElement))) return;
    if (view) this.#focus.give(view);
    else window.element.querySelector<HTMLElement>('textarea, .script-field')?.focus();
  }

  #windowHost(): WindowHost {
    return {
      platform: this.#desktop?.platform ?? 'win32',
      scale: () => this.#scale,
      workAreaAt: (point) => displayAt(this.#desktop?.displays ?? [], point)?.workArea,
      tell: this.#tell,
    };
  }

  #windowsChanged(): void {
    this.#pointerForwarding.update();
    for (const { element, drawn } of this.#windows.values()) {
      const isOfSuite = drawn.owner === 'suite' || drawn.owner === 'developer-tools';
      const dark = isOfSuite ? this.#desktop?.applicationDark : this.#desktop?.dark;
      element.dataset.theme = dark ? 'dark' : 'light';
    }
    const windows = [...this.#windows.values()].map(({ drawn }) => drawn);
    if (this.#desktop) this.#systemBars?.draw(this.#desktop, windows);
  }

  /**
   * Stacks the windows in the order that the main process sent. The system bars are inserted below the first window
   * that covers them.
   */
  #stack(order = this.#order): void {
    this.#order = order;
    const systemBars = this.#systemBars;
    const barsAt = this.#placeOfBars();
    for (const [index, id] of this.#order.entries()) {
      const window = this.#windows.get(id);
      if (window) window.element.style.zIndex = String(index < barsAt ? index + 1 : index + 2);
    }
    if (systemBars) systemBars.layer.style.setProperty('--place-among-windows', String(barsAt + 1));
  }

  /** Returns how many windows lie below the system bars. */
  #placeOfBars(): number {
    const covering = this.#order.findIndex((id) => {
      const window = this.#windows.get(id);
      return window && this.#systemBars?.isCoveredBy(window.drawn);
    });
    return covering < 0 ? this.#order.length : covering;
  }

  #coverPages(): void {
    const barsAt = this.#placeOfBars();
    const pressable = (ids: readonly number[]) =>
      ids
        .flatMap((id) => this.#windows.get(id) ?? [])
        .filter(({ isSeen, drawn }) => isSeen && drawn.traits.clicks === 'taken');
    const boxes = (selector: string) => [...this.#box.querySelectorAll(selector)].map((box) => this.#placeOfBox(box));
    this.#coveredPages.update([
      ...pressable(this.#order.slice(0, barsAt)),
      ...boxes('.system-bars nav'),
      ...pressable(this.#order.slice(barsAt)),
      ...boxes('.notification'),
    ]);
  }

  #openMenu(items: Parameters<typeof menuEntries>[0], at: Point): void {
    const { platform = 'win32', displays = [] } = this.#desktop ?? {};
    const within = displayAt(displays, at)?.workArea;
    if (!within) return;
    const entries = menuEntries(items, platform, (choice) => this.#tell({ type: 'choose', choice }));
    const above = at.y > within.y + within.height / 2;
    this.#menus.open({ items: entries, at, above, within });
  }

  #openDesktopMenu(at: Point, owner?: Element): void {
    if (!this.#desktop) return;
    const { locked, displays } = this.#desktop;
    const sleep = () => this.#lock.sleep(locked, displays);
    const within = displayAt(this.#desktop.displays, at)?.workArea;
    const above = within && at.y > within.y + within.height / 2;
    if (within) this.#menus.open({ owner, items: desktopMenu(this.#desktop, this.#tell, sleep), at, above, within });
  }

  readonly #answers: Answers = {
    'prepare-capture': () => this.#capture.prepare(),
    'take-picture': () => this.#capture.take(),
    'capture-display': ({ display }) => this.#capture.pictureOf(display, this.#display(display).bounds),
    'locate-display': async ({ display, mark }) => {
      document.documentElement.dataset.mark = mark;
      return this.#rectOf(this.#display(display).bounds);
    },
    thumbnails: ({ displays, windows, size }) => this.#capture.thumbnails(displays, windows, size),
    copy: async ({ png }) => {
      // The clipboard needs a focused document, and the page that had the focus may have just closed.
      if (!document.hasFocus()) window.focus();
      await navigator.clipboard.write([
        new ClipboardItem({ 'image/png': new Blob([png as BlobPart], { type: 'image/png' }) }),
      ]);
      return undefined;
    },
    'save-dialog': async (question) => {
      const asking = this.#windows.get(question.window ?? 0)?.drawn.bounds;
      const display = asking && displayAt(this.#desktop?.displays ?? [], centerOf(asking));
      const { workArea } = display ?? this.#display(this.#desktop?.primaryDisplay);
      const middle = centerOf(this.#rectOf(workArea));
      const answer = await askWhereToSave(this.#box, middle, question);
      this.#focus.restore();
      return answer;
    },
  };

  #display(wanted: number | undefined): Display {
    const display = this.#desktop?.displays.find(({ id }) => id === wanted);
    if (!display) throw new Error(`There is no display ${wanted}`);
    return display;
  }

  #hearFrame({ source, data, origin }: MessageEvent<FromFrame>): void {
    if (typeof data?.tessaro !== 'string') return;
    if (data.tessaro === 'share') void this.#capture.share(data, source as Window, origin);
    const found = this.#find(source);
    if (!found) return;
    const { window, view } = found;
    if (data.tessaro === 'started') {
      if (window.drawn.owner === 'suite') view.tell({ tessaro: 'accelerators', accelerators: this.#accelerators });
      this.#pointerForwarding.started(view);
      this.#focus.started(view);
      this.#coveredPages.started(view);
      this.#coverPages();
    }
    if (data.tessaro === 'focused') this.#focus.taken(view);
    if (data.tessaro === 'color-scheme') view.frame.style.colorScheme = data.scheme;
    if (data.tessaro === 'accelerator' && this.#hasKeysOf(window, data.choice)) {
      this.#tell({ type: 'choose', choice: data.choice });
    }
    if (data.tessaro === 'leave-page') this.#systemBars?.layer.querySelector('button')?.focus();
    if (data.tessaro === 'drag') window.drag(data.step, data.at);
    if (data.tessaro === 'press') {
      this.#focus.pressed(view);
      this.#menus.close();
    }
    if (data.tessaro === 'pointer' || data.tessaro === 'press') {
      const { x, y } = window.placeOf(view);
      this.#pointerAt({ x: x + data.at.x * view.zoom, y: y + data.at.y * view.zoom }, data.tessaro === 'press');
    }
  }

  /** Finds a view by its object, or by the `window` of its frame. */
  #find(wanted: unknown): { window: WindowFrame; view: ViewFrame } | undefined {
    for (const window of this.#windows.values()) {
      for (const view of window.views.values()) {
        if (view === wanted || view.frame.contentWindow === wanted) return { window, view };
      }
    }
    return undefined;
  }

  #pointerAt(at: Point, now = false): void {
    this.#pointerForwarding.moved(at);
    if (!now && performance.now() - this.#cursorToldAt < cursorPace) return;
    this.#cursorToldAt = performance.now();
    this.#tell({ type: 'cursor', at: { x: Math.round(at.x), y: Math.round(at.y) } });
  }

  /** Converts a position in the browser window to the desktop's coordinates. */
  #placeOf({ clientX, clientY }: { clientX: number; clientY: number }): Point {
    const { x, y } = this.#ground.getBoundingClientRect();
    return { x: (clientX - x) / this.#scale, y: (clientY - y) / this.#scale };
  }

  #placeOfBox(box: Element): Rect {
    const { x, y, width, height } = box.getBoundingClientRect();
    const corner = this.#placeOf({ clientX: x, clientY: y });
    return { ...corner, width: width / this.#scale, height: height / this.#scale };
  }

  /** Converts a rectangle on the desktop to coordinates of the browser window. */
  #rectOf({ x, y, width, height }: Rect): Rect {
    const corner = this.#ground.getBoundingClientRect();
    const scale = this.#scale;
    return { x: corner.x + x * scale, y: corner.y + y * scale, width: width * scale, height: height * scale };
  }
}

/** Sets the page's icon, which the browser shows in its tab and the taskbar. */
function showPageIcon(source: string): void {
  const link = document.querySelector<HTMLLinkElement>('link[rel=icon]');
  if (link && source) link.href = source;
}

function isField(target: EventTarget | null): boolean {
  return target instanceof HTMLInputElement || target instanceof HTMLTextAreaElement;
}
