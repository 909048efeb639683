import { tell, WidgetIpcChannel } from '#bridge';
import type { Remover } from '#common';
import type { WidgetInstance } from '#hub';
import type { ShellWindow, View, ViewOptions } from '#platform/shell';
import { followDevToolsKeys } from './dev-tools-keys.ts';
import { findWidgetPage } from './widget-page.ts';
import { recordArguments, viewBackground } from './widget-window-options.ts';

type WidgetViewState = 'none' | 'splash' | 'widget';

interface WidgetViewManagerParts {
  window: ShellWindow;
  widget: WidgetInstance;
  /** The application's options for every page of a widget window. */
  page: ViewOptions | undefined;
  /** The address of the page that is shown while a widget loads, and when it fails. */
  splashUrl: string;
  minimumSplashDurationMs: number;
  debug: boolean;
  /** Called before the page of a new widget view loads. */
  onWidgetViewCreated(page: View): void;
  /** Called when the widget has replaced its splash view. */
  onWidgetReady(): void;
}

/** The two pages of a widget's window: the splash, and below it the widget itself until it has loaded. */
export class WidgetViewManager {
  readonly #parts: WidgetViewManagerParts;
  readonly #stopFollowingSize: Remover;
  #widget: WidgetInstance;
  #state: WidgetViewState = 'none';
  #splashView: View | undefined;
  #widgetView: View | undefined;
  /** Whether to show the splash when it has loaded: not if the widget was shown in the meantime. */
  #splashWanted = false;
  #splashUpSince: number | undefined;
  #revealTimer: ReturnType<typeof setTimeout> | undefined;

  constructor(parts: WidgetViewManagerParts) {
    this.#parts = parts;
    const { showWindowMode = 'immediately', hideSplashMode = 'on-load' } = parts.widget;
    this.#widget = { ...parts.widget, showWindowMode, hideSplashMode };
    this.#stopFollowingSize = parts.window.on('resize', () => this.#fill());
  }

  /** Creates both views and starts to load them. `shown` resolves when there is something to see. */
  initialize(): { widgetView: View; shown: Promise<void> } {
    const widgetView = this.#createWidgetView();
    let shown = Promise.resolve();
    if (this.#widget.hideSplashMode === 'immediately') this.#switchToView('widget');
    else {
      const splashView = this.#createSplashView();
      this.#switchToView('splash');
      shown = this.#loadSplash(splashView);
    }
    this.#loadWidget(widgetView);
    return { widgetView, shown };
  }

  /** Shows the splash again, with changes to the widget's record. */
  async showSplash(patch?: Partial<WidgetInstance>): Promise<void> {
    clearTimeout(this.#revealTimer);
    if (patch) this.#widget = { ...this.#widget, isLoaded: true, ...patch };
    this.#splashWanted = true;
    if (this.#splashView) tell(this.#splashView, WidgetIpcChannel.WIDGET_CONFIG_UPDATED, this.#widget);
    else await this.#loadSplash(this.#createSplashView());
    if (this.#splashWanted) this.#switchToView('splash');
  }

  /** Shows the widget, after the splash has been visible for its minimum time. */
  showWidget(): void {
    clearTimeout(this.#revealTimer);
    this.#splashWanted = false;
    const remaining = this.#state === 'splash' ? this.#remainingSplashTime() : 0;
    if (remaining > 0) this.#revealTimer = setTimeout(() => this.#reveal(), remaining);
    else this.#reveal();
  }

  handleWidgetError(error: unknown): void {
    this.#showSplashOrLog({ error });
  }

  /** Loads the widget again behind its splash. */
  async restartWidget(): Promise<void> {
    await this.showSplash({ error: undefined, isLoaded: false });
    if (this.#widgetView) this.#loadWidget(this.#widgetView);
  }

  /** Whether a page is one of this window's. */
  owns(page: View): boolean {
    return page === this.#splashView || page === this.#widgetView;
  }

  destroy(): void {
    clearTimeout(this.#revealTimer);
    this.#stopFollowingSize();
    this.#splashWanted = false;
    for (const view of [this.#splashView, this.#widgetView]) view?.destroy();
    this.#splashView = undefined;
    this.#widgetView = undefined;
    this.#state = 'none';
  }

  #switchToView(state: Exclude<WidgetViewState, 'none'>): void {
    const { window } = this.#parts;
    const view = state === 'splash' ? this.#splashView : this.#widgetView;
    if (window.destroyed || !view || view.destroyed) return;
    if (state === 'splash') {
      window.attachView(view);
      if (this.#state !== 'splash') this.#splashUpSince = performance.now();
    } else if (this.#state === 'splash' && this.#splashView) window.detachView(this.#splashView);
    this.#state = state;
    view.focus();
  }

  #createSplashView(): View {
    this.#splashView = this.#createView();
    return this.#splashView;
  }

  #createWidgetView(): View {
    const { page } = this.#parts;
    const { domain = '' } = this.#widget;
    // A widget from the web has its rights only on the expected origin.
    const isWeb = /^https?:/.test(domain);
    const view = this.#createView(isWeb && page?.rights ? { rights: { ...page.rights, origins: [domain] } } : {});
    this.#widgetView = view;
    this.#parts.onWidgetViewCreated(view);
    this.#parts.window.attachView(view, { beneath: true });
    view.on('load-finished', () => {
      this.#showWindowOnLoad();
      if (this.#widget.hideSplashMode === 'on-load') this.showWidget();
    });
    view.on('load-failed', ({ code, description }) => {
      if (code !== ABORTED) this.#failToLoad(code, description);
    });
    return view;
  }

  #createView(more: ViewOptions = {}): View {
    const { window, page, debug } = this.#parts;
    const { token: _, ...widget } = this.#widget as WidgetInstance & { token?: unknown };
    const view = window.createView({
      backgroundThrottling: widget.backgroundThrottling ?? false,
      ...page,
      ...more,
      backgroundColor: viewBackground(widget, window),
      args: recordArguments({ ...widget, frameUrl: widget.frameUrl?.split('#', 1)[0] }),
    });
    view.setBounds(this.#contentArea());
    if (debug) followDevToolsKeys(view);
    return view;
  }

  /** Loads the splash. If that fails, the widget can still be used. */
  async #loadSplash(view: View): Promise<void> {
    try {
      await view.load(this.#parts.splashUrl);
    } catch (error) {
      if (!view.destroyed) console.error('The splash page of a widget failed to load:', error);
    }
  }

  #loadWidget(view: View): void {
    try {
      // The view has an event for failed loads.
      view.load(...findWidgetPage(this.#widget)).catch(() => {});
    } catch (error) {
      this.#failToLoad(error);
    }
  }

  #failToLoad(...reason: unknown[]): void {
    console.error('Widget failed to load:', ...reason);
    // A window that is only shown when its page has loaded would stay hidden, and its type couldn't be opened again.
    this.#showWindowOnLoad();
    this.#showSplashOrLog({ error: 'generic' });
  }

  #showSplashOrLog(patch: Partial<WidgetInstance>): void {
    this.showSplash(patch).catch((error) => console.error("A widget's splash could not be shown:", error));
  }

  #showWindowOnLoad(): void {
    const { window } = this.#parts;
    if (this.#widget.showWindowMode === 'on-load' && !window.destroyed && !window.isVisible()) window.show();
  }

  #reveal(): void {
    if (this.#state === 'widget') return;
    this.#switchToView('widget');
    this.#parts.onWidgetReady();
  }

  #remainingSplashTime(): number {
    const { minimumSplashDurationMs } = this.#parts;
    if (this.#splashUpSince === undefined) return 0;
    return minimumSplashDurationMs - (performance.now() - this.#splashUpSince);
  }

  #fill(): void {
    for (const view of [this.#splashView, this.#widgetView]) view?.setBounds(this.#contentArea());
  }

  #contentArea() {
    const { width, height } = this.#parts.window.contentBounds();
    return { x: 0, y: 0, width, height };
  }
}

/** The error code of a load that was interrupted by another load or by the end of the view. */
const ABORTED = -3;
