import type { ShellWindow, View, ViewOptions } from '#platform/shell';

/** What a web app's window shows. */
export type WebAppViewState = 'none' | 'loading' | 'content' | 'offline';

/** The views of one window, of which only one is visible. Views that are no longer needed are closed. */
export class WebAppViews {
  readonly #window: ShellWindow;
  readonly #views = new Map<WebAppViewState, View>();
  #state: WebAppViewState = 'none';

  constructor(window: ShellWindow) {
    this.#window = window;
    window.on('resize', () => this.#fit());
    window.on('focus', () => this.active()?.focus());
  }

  get state(): WebAppViewState {
    return this.#state;
  }

  view(state: WebAppViewState): View | undefined {
    const view = this.#views.get(state);
    return view?.destroyed ? undefined : view;
  }

  active(): View | undefined {
    return this.view(this.#state);
  }

  /** Creates a view that loads in the background. */
  prepare(state: WebAppViewState, options: ViewOptions): View {
    this.drop(state);
    const view = this.#window.createView(options);
    this.#views.set(state, view);
    return view;
  }

  show(state: WebAppViewState): void {
    const view = this.view(state);
    if (!view || this.#window.destroyed) return;
    const before = this.#state;
    this.#state = state;
    this.#window.attachView(view);
    this.#fit();
    // The app keeps loading behind the loading or offline page. Once it is visible, close those pages, even if they are
    // still loading.
    for (const other of [...this.#views.keys()]) {
      if (other !== state && (other === before || state === 'content')) this.drop(other);
    }
    if (this.#window.isFocused()) view.focus();
  }

  /** Draws a view below the present one, so that it can finish out of sight. */
  showBeneath(state: WebAppViewState): void {
    const view = this.view(state);
    if (!view || this.#window.destroyed) return;
    this.#window.attachView(view, { beneath: true });
    this.#fit();
  }

  clear(): void {
    for (const state of [...this.#views.keys()]) this.drop(state);
    this.#state = 'none';
  }

  #fit(): void {
    const { width, height } = this.#window.contentBounds();
    for (const view of this.#views.values()) if (!view.destroyed) view.setBounds({ x: 0, y: 0, width, height });
  }

  drop(state: WebAppViewState): void {
    const view = this.#views.get(state);
    this.#views.delete(state);
    if (!view || view.destroyed) return;
    if (!this.#window.destroyed) this.#window.detachView(view);
    view.destroy();
  }
}
