import { afterEach, beforeEach, expect, test, vi } from 'vitest';
import { Emitter, type SignInStatus } from '#common';
import { type DesktopWindow, installShell, type Platform, type ShellWindow } from '#platform/shell';
import { type BrowserShell, createTestShell } from '#platform/shell/browser';
import { randomFrom } from '../../../common/engagement/random.fixture.ts';
import { AnnotateLayer } from '../../annotate/annotate-layer.ts';
import { MacWorkspaceManager } from '../governance/index.ts';
import { windowManagerParts } from '../window-manager.fixture.ts';
import { WindowManager } from '../window-manager.ts';

beforeEach(() => {
  vi.useFakeTimers();
  process.env.DIST = '/suite/dist-deskhost';
  vi.spyOn(console, 'log').mockReturnValue();
  vi.spyOn(console, 'warn').mockReturnValue();
});
afterEach(() => {
  vi.useRealTimers();
  vi.restoreAllMocks();
});

const steps = ['slides', 'whiteboard', 'menu', 'annotate', 'hide ink', 'show ink', 'close ink'] as const;
type Step = (typeof steps)[number];

/** A teacher who uses her slides, a window of the suite, the menu and Annotate. The suite's pages respond as real ones do. */
class Lesson {
  /** The window that she has used last, apart from the menu and Annotate. */
  inUse: 'slides' | 'whiteboard' = 'slides';
  readonly #desktop: BrowserShell;
  readonly #manager: WindowManager;
  readonly #annotate: AnnotateLayer;
  readonly #menu: ShellWindow;
  readonly #whiteboard: ShellWindow;
  readonly #slides: DesktopWindow;
  readonly #readyPages = new Set<ShellWindow>();
  #isMenuOpen = false;
  /** How many messages the menu's page has handled. */
  #handled = 0;

  private constructor(desktop: BrowserShell, manager: WindowManager, annotate: AnnotateLayer) {
    this.#desktop = desktop;
    this.#manager = manager;
    this.#annotate = annotate;
    this.#menu = desktop.windows.all()[0]!;
    this.#whiteboard = desktop.windows.create({ title: 'whiteboard' });
    manager.governance.register(this.#whiteboard, 'auxiliary');
    // This Timer lies above the others, but she never uses it.
    manager.governance.register(desktop.windows.create({ title: 'timer' }), 'guest');
    this.#slides = desktop.simulate.openOther({ title: 'slides' });
  }

  static async begin(platform: Platform): Promise<Lesson> {
    const desktop = createTestShell({ platform });
    installShell(desktop);
    // The usual one follows the first desktop of the process only.
    vi.spyOn(MacWorkspaceManager, 'getInstance').mockReturnValue(new MacWorkspaceManager());
    const parts = windowManagerParts();
    const annotate = new AnnotateLayer(parts);
    const account = Object.assign(new Emitter<{ 'sign-in-status': [SignInStatus] }>(), {
      isSignIn: () => true,
      getAppAuthorizeURL: async () => undefined,
      signOutFromIPCIfNeededWhenAppStarts: async () => {},
      cancelSignOut() {},
      giveWayTo: () => false,
      handleOpenUrlAsync: async () => false,
      handleSignOutUrl: async () => {},
    });
    const manager = new WindowManager({ ...parts, annotate, identityManager: account, signOutManager: account });
    await manager.initialize(undefined);
    await vi.advanceTimersByTimeAsync(1);
    const lesson = new Lesson(desktop, manager, annotate);
    lesson.#setMenuOpen(true);
    await lesson.#closeMenu();
    await lesson.do('slides');
    return lesson;
  }

  /** The title of the window in front; undefined while she uses Annotate. */
  get inFront(): string | undefined {
    const { window, miniBarWindow } = this.#annotate;
    return window?.isVisible() || miniBarWindow ? undefined : this.#desktop.desktop.foreground()?.title;
  }

  can(step: Step): boolean {
    const { window, miniBarWindow } = this.#annotate;
    if (step === 'show ink') return miniBarWindow !== undefined;
    return !(step === 'hide ink' || step === 'close ink') || window?.isVisible() === true;
  }

  async do(step: Step): Promise<void> {
    const { window, miniBarWindow } = this.#annotate;
    if (step === 'slides' || step === 'whiteboard') this.inUse = step;
    if (step === 'slides') this.#desktop.desktop.bringForward(this.#slides.handle);
    if (step === 'whiteboard') this.#press(this.#whiteboard);
    if (step === 'menu' || step === 'annotate') await this.#openMenu();
    if (step === 'menu') await this.#closeMenu();
    if (step === 'annotate') await this.#chooseAnnotate();
    if (step === 'hide ink') {
      this.#press(window!, 'open-annotate-mini-bar', { eyePosX: 1, eyePosY: 1, theme: 'dark' });
    }
    if (step === 'show ink') this.#press(miniBarWindow!, 'open-annotate');
    if (step === 'close ink') this.#press(window!, 'close-annotate');
    await this.#pass(1500);
  }

  async #openMenu(): Promise<void> {
    this.#manager.menu.toggleWindowVisibilityFromSystemIcon('tray');
    await this.#pass(1000);
    expect(this.#isMenuOpen).toBe(true);
  }

  async #closeMenu(): Promise<void> {
    this.#send(this.#menu, 'minimize');
    this.#setMenuOpen(false);
    await this.#pass(1000);
  }

  /** On Windows, the page waits until the bar has gone. */
  async #chooseAnnotate(): Promise<void> {
    const isMac = this.#desktop.platform === 'darwin';
    if (isMac) this.#send(this.#menu, 'open-annotate');
    await this.#closeMenu();
    if (!isMac) this.#send(this.#menu, 'open-annotate');
  }

  /** Lets time pass, in which the pages respond. */
  async #pass(time: number): Promise<void> {
    for (let passed = 0; passed < time; passed += 50) {
      await vi.advanceTimersByTimeAsync(50);
      this.#respond();
    }
  }

  #respond(): void {
    const { heard } = this.#desktop.simulate.page(this.#menu.page);
    for (const { channel, args } of heard.slice(this.#handled)) {
      const message = channel === 'menu-channel' && JSON.parse(args[0] as string).msg;
      if (message === 'open-menu-for-focus-or-restore') this.#setMenuOpen(true);
      if (message === 'close-menu') this.#setMenuOpen(false);
    }
    this.#handled = heard.length;
    const layer = this.#annotate.window;
    if (!layer?.page.url() || layer.page.isLoading() || this.#readyPages.has(layer)) return;
    this.#readyPages.add(layer);
    this.#send(layer, 'message-interface-ready');
  }

  #setMenuOpen(isOpen: boolean): void {
    if (isOpen === this.#isMenuOpen) return;
    this.#isMenuOpen = isOpen;
    this.#send(this.#menu, 'on-menu-state-change', isOpen);
    const complete = () => this.#isMenuOpen || this.#send(this.#menu, 'menu-close-animation-complete');
    if (!isOpen) setTimeout(complete, 300);
  }

  /** Presses a window, and a button in it that sends this message. */
  #press(window: ShellWindow, ...message: readonly [] | readonly [channel: string, ...args: unknown[]]): void {
    this.#desktop.simulate.person({ type: 'press-window', id: window.id });
    const [channel, ...args] = message;
    if (channel) this.#send(window, channel, ...args);
  }

  #send(window: ShellWindow, channel: string, ...args: readonly unknown[]): void {
    this.#desktop.simulate.page(window.page).send(channel, ...args);
  }
}

test.each(['win32', 'darwin'] as const)(
  '%s: whatever she opens and closes, what she has used last is in front afterwards',
  async (platform) => {
    const random = randomFrom(2026);
    for (let lessons = 0; lessons < 40; lessons += 1) {
      const lesson = await Lesson.begin(platform);
      const order: Step[] = [];
      while (order.length < 12) {
        const able = steps.filter((step) => lesson.can(step));
        const step = able[Math.floor(random() * able.length)]!;
        await lesson.do(step);
        order.push(step);
        const { inFront = lesson.inUse } = lesson;
        expect(inFront, order.join(', ')).toBe(lesson.inUse);
      }
    }
  },
  60_000,
);
