import type { WidgetHub } from './widget-hub.ts';
import type { AlwaysOnTopOptions, DockOptions, MoveOptions, ResizeOptions, WindowAdapter } from './window-adapter.ts';
import { WindowHubPlugin } from './window-hub-plugin.ts';

/** Operations on widget windows, for code in the hub's own process. */
export class WindowsModule {
  readonly #plugin: WindowHubPlugin;

  constructor(hub: WidgetHub, adapter: WindowAdapter) {
    this.#plugin = new WindowHubPlugin(hub, adapter);
    hub.plugins.register(this.#plugin).catch((error) => console.error(error));
  }

  moveToTop(id: string): void {
    this.#plugin.moveWidgetToTop(id);
  }

  focus(id: string): void {
    this.#plugin.focusWidget(id);
  }

  move(id: string, options: MoveOptions): void {
    this.#plugin.moveWidget(id, options);
  }

  resize(id: string, options: ResizeOptions): void {
    this.#plugin.resizeWidget(id, options);
  }

  minimize(id: string): void {
    this.#plugin.minimizeWidget(id);
  }

  maximize(id: string): void {
    this.#plugin.maximizeWidget(id);
  }

  restore(id: string): void {
    this.#plugin.restoreWidget(id);
  }

  setAlwaysOnTop(id: string, options: AlwaysOnTopOptions): void {
    this.#plugin.setWidgetAlwaysOnTop(id, options);
  }

  hide(id: string): void {
    this.#plugin.hideWidget(id);
  }

  show(id: string): void {
    this.#plugin.showWidget(id);
  }

  setOpacity(id: string, opacity: number): void {
    this.#plugin.setWidgetOpacity(id, opacity);
  }

  setTitle(id: string, title: string): void {
    this.#plugin.setWidgetTitle(id, title);
  }

  setIcon(id: string, icon: string): void {
    this.#plugin.setWidgetIcon(id, icon);
  }

  setFullscreen(id: string, on: boolean): void {
    this.#plugin.setWidgetFullscreen(id, on);
  }

  dock(id: string, options: DockOptions): void {
    this.#plugin.dockWidget(id, options);
  }

  undock(id: string): void {
    this.#plugin.undockWidget(id);
  }

  showSplash(id: string, show: boolean): void {
    this.#plugin.showSplash(id, show);
  }

  setError(id: string, error: unknown): void {
    this.#plugin.setWidgetError(id, error);
  }
}
