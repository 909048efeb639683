import { IpcChannel, otherSends, receive, WindowEventChannel } from '#bridge';
import {
  type AppRoute,
  buildProcessArgument,
  Environment,
  LocalizationMessage,
  middleOf,
  type Rect,
  AppRoute as routes,
  type Tool,
  WindowArgument,
} from '#common';
import {
  type Display,
  type KeyInput,
  type ShellWindow,
  shell,
  type View,
  type ViewOptions,
  type WindowOptions,
} from '#platform/shell';
import { type IdentityManager, setAuthCookies } from '../account/index.ts';
import { DEFAULT_ENVIRONMENT, deploymentSettings } from '../configuration/index.ts';
import type { EndReason } from '../finishing/index.ts';
import {
  arrowKeys,
  DisplayTargeting,
  loadSuitePage,
  remapArrowKeyNavigation,
  type SuiteMember,
  type SuiteMembers,
  suitePage,
  toolIcon,
  type WindowGovernance,
} from '../windows/index.ts';
import type { WebAppLoadConfig } from './addresses.ts';
import { type WebAppViewState, WebAppViews } from './web-app-views.ts';
import type { ZenthraManager } from './zenthra-manager.ts';

export interface WebAppParts {
  governance: WindowGovernance;
  members: SuiteMembers;
  identityManager: IdentityManager;
  zenthraManager: ZenthraManager;
}

/** What is seen before a cover has drawn itself: the colour in the middle of its ground. */
const GROUND = '#2f1a45';

/** Milliseconds after which nobody believes any more that an app will appear. */
const LOADING_LIMIT = 60_000;

/** Control, Shift and I, where there is no menu bar that offers the same. */
const developerToolsKey = { key: 'I', modifiers: { control: true, shift: true } };

/**
 * A window that shows one of the maker's web apps, or the suite's own page while it loads or can't be reached. The object
 * lives as long as the suite, its window only while the app is open.
 */
export abstract class WebAppWindow implements SuiteMember {
  window: ShellWindow | undefined;
  protected views: WebAppViews | undefined;
  protected readonly parts: WebAppParts;
  protected abstract title: string;
  protected abstract readonly tool: Tool;
  /** The catalog's id of the title. */
  protected abstract readonly localizationId: string;

  constructor(parts: WebAppParts) {
    this.parts = parts;
    parts.members.join(this);
    receive(IpcChannel.ZT_OFFLINE_TRY_AGAIN, ({ view }) => {
      if (view && view === this.views?.view('offline')) this.showWindow(true);
    });
    receive(IpcChannel.MESSAGE_INTERFACE_READY, () =>
      parts.members.sendEvent([WindowEventChannel.LOCALIZATION, LocalizationMessage.REQUEST, [this.localizationId]]),
    );
    receive(otherSends.LOCALIZATION_RESPONSE[0], (_, texts) => {
      const title = texts[this.localizationId];
      if (!title) return;
      this.title = title;
      this.window?.change({ title });
    });
  }

  /** Opens the window, or brings it forward, when the address that a page asks for is this app's. */
  abstract setWindowOpenHandler(address: string, reload?: boolean): void;
  abstract showWindow(reload?: boolean): void;
  abstract closeForSignOut(reason: EndReason): void;
  protected abstract loadMainContent(window: ShellWindow): Promise<void>;

  /** Remote apps hear nothing of the suite's events. */
  sendEvent(): void {}

  quit(): void {}

  moveWindowToDisplay({ workArea }: Display): void {
    const { window } = this;
    if (!window || window.destroyed) return;
    window.setBounds(middleOf(workArea, window.bounds(), Math.floor));
  }

  getActiveView(): View | undefined {
    return this.views?.active();
  }

  /** A display has changed: a window that has become too large for it shrinks. Those that fill one follow by themselves. */
  protected handleScreenMetricsChanged({ workArea }: Display): void {
    const { window } = this;
    if (!window || window.isMaximized() || window.isFullScreen()) return;
    const { width, height } = window.bounds();
    window.setBounds({ width: Math.min(width, workArea.width), height: Math.min(height, workArea.height) });
  }

  protected adopt(options: WindowOptions): ShellWindow {
    const window = shell().windows.create({
      title: this.title,
      icon: toolIcon(this.tool),
      show: false,
      menuBarHidden: true,
      acceptFirstMouse: true,
      backgroundColor: GROUND,
      ...options,
    });
    this.window = window;
    this.views = new WebAppViews(window);
    // The web app's own title is the page's, not the window's.
    window.on('title-change', (event) => event.prevent());
    const stopFollowing = shell().displays.on('metrics-changed', (display) => this.handleScreenMetricsChanged(display));
    window.once('closed', () => {
      stopFollowing();
      if (this.window !== window) return;
      this.window = undefined;
      this.views = undefined;
    });
    this.parts.governance.register(window, 'auxiliary', { focusReturn: 'eligible' });
    return window;
  }

  /** First the loading page, and behind it the app. */
  protected async loadContent(): Promise<void> {
    const { window, views } = this;
    if (!window || !views) return;
    views.clear();
    this.showCover('loading', routes.ZT_LOADING);
    await this.loadMainContent(window);
  }

  protected handleOffline(): void {
    this.views?.drop('content');
    this.#offerAnotherTry();
  }

  protected showCover(state: WebAppViewState, route: AppRoute): void {
    if (!this.views) return;
    const { args = [], ...page } = suitePage('cover');
    const probeSite = buildProcessArgument(WindowArgument.PROBE_SITE, deploymentSettings().probeSite ?? '');
    const view = this.views.prepare(state, { ...page, args: [...args, probeSite], backgroundColor: GROUND });
    takeKeys(view);
    // The view that was seen before stays until the new one has loaded.
    view.once('load-finished', () => this.views?.view(state) === view && this.views.show(state));
    loadSuitePage(view, route);
  }

  /** The view in which the app loads; it is shown once it has loaded. */
  protected prepareContent(options: ViewOptions): View | undefined {
    const view = this.views?.prepare('content', options);
    if (!view) return undefined;
    takeKeys(view);
    view.on('load-finished', () => this.views?.view('content') === view && this.views.show('content'));
    return view;
  }

  /** Fails when the app can't be reached. */
  protected async openApp(view: View, { url, needsAuthCookies }: WebAppLoadConfig): Promise<void> {
    if (needsAuthCookies) {
      this.parts.zenthraManager.followSignIn();
      await setAuthCookies(shell().sessions.default.cookies, url);
    }
    if (view.destroyed) return;
    // A server may fall silent in the middle of a page. If the app appears after all, it takes the place of the offer.
    const tooLate = setTimeout(() => this.#offerAnotherTry(), LOADING_LIMIT);
    await view.load(url).finally(() => clearTimeout(tooLate));
  }

  #offerAnotherTry(): void {
    if (!this.views?.view('offline')) this.showCover('offline', routes.ZT_OFFLINE);
  }

  protected destroyWindow(): void {
    const { window } = this;
    this.views?.clear();
    this.window = undefined;
    this.views = undefined;
    if (window && !window.destroyed) window.destroy();
  }

  protected targetWorkArea(): Rect {
    return DisplayTargeting.getInstance().getCurrentDisplay().workArea;
  }
}

function toggleDevTools(view: View): void {
  if (view.isDevToolsOpen()) view.closeDevTools();
  else view.openDevTools();
}

function takeKeys(view: View): void {
  const hasDeveloperTools = DEFAULT_ENVIRONMENT !== Environment.PROD && shell().platform !== 'darwin';
  view.declareKeys(hasDeveloperTools ? [...arrowKeys, developerToolsKey] : arrowKeys);
  view.on('key', (input: KeyInput) => {
    const isForTools = input.key.toLowerCase() === 'i' && input.control && input.shift;
    if (!isForTools) remapArrowKeyNavigation(input, view);
    else if (input.type === 'keyDown') toggleDevTools(view);
  });
}
