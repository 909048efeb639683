import { HubPlugin } from '../plugins/hub-plugin.ts';
import type { WidgetHub } from './widget-hub.ts';
import { WindowActionType, windowActions } from './window-actions.ts';
import type { AlwaysOnTopOptions, DockOptions, MoveOptions, ResizeOptions, WindowAdapter } from './window-adapter.ts';

/** Runs the window actions that widgets and the hub request, and tells the widget what was done. */
export class WindowHubPlugin extends HubPlugin {
  readonly id = 'quilvane.window';
  readonly name = 'Window Plugin (Hub)';
  readonly version = '1.0.0';
  override hub: WidgetHub;
  #adapter: WindowAdapter;

  constructor(hub: WidgetHub, adapter: WindowAdapter) {
    super();
    this.hub = hub;
    this.#adapter = adapter;
  }

  setAdapter(adapter: WindowAdapter): void {
    this.#adapter = adapter;
  }

  override onRegisterHandlers(): void {
    for (const [type, action] of Object.entries(windowActions)) {
      this.registerHandler(type, (args, { widgetInstanceId: sender }) => {
        if (!sender) return;
        const target = args?.instanceId ?? sender;
        action({ plugin: this, hub: this.hub, sender, target, args: args ?? {}, isReport: !args });
      });
    }
  }

  moveWidgetToTop(id: string): void {
    this.#adapter.moveWidgetToTop(id);
  }

  focusWidget(id: string): void {
    if (this.#adapter.focusWidget(id)) this.echo(WindowActionType.Focus, id);
  }

  /**
   * Called when a page reports that it has the focus. Doesn't focus its window, because another one may have the focus
   * by now.
   */
  noteFocus(id: string): void {
    this.hub.widgets.store.raiseWidget(id);
    this.echo(WindowActionType.Focus, id);
  }

  moveWidget(id: string, options: MoveOptions): void {
    if (this.#adapter.moveWidget(id, options)) this.echo(WindowActionType.Move, id, options);
  }

  resizeWidget(id: string, options: ResizeOptions): void {
    if (this.#adapter.resizeWidget(id, options)) this.echo(WindowActionType.Resize, id, options);
  }

  minimizeWidget(id: string): void {
    if (this.#adapter.minimizeWidget(id)) this.echo(WindowActionType.Minimize, id);
  }

  maximizeWidget(id: string): void {
    if (this.#adapter.maximizeWidget(id)) this.echo(WindowActionType.Maximize, id);
  }

  restoreWidget(id: string): void {
    if (this.#adapter.restoreWidget(id)) this.echo(WindowActionType.Restore, id);
  }

  setWidgetFullscreen(id: string, on: boolean): void {
    if (!this.#adapter.setWidgetFullscreen(id, on)) return;
    this.echo(on ? WindowActionType.EnterFullscreen : WindowActionType.LeaveFullscreen, id);
  }

  setWidgetAlwaysOnTop(id: string, options: AlwaysOnTopOptions): void {
    this.#adapter.setWidgetAlwaysOnTop(id, options);
  }

  hideWidget(id: string): void {
    this.#adapter.hideWidget(id);
  }

  showWidget(id: string): void {
    this.#adapter.showWidget(id);
  }

  setWidgetOpacity(id: string, opacity: number): void {
    this.#adapter.setWidgetOpacity(id, opacity);
  }

  setWidgetTitle(id: string, title: string): void {
    this.#adapter.setWidgetTitle(id, title);
  }

  setWidgetIcon(id: string, icon: string): void {
    this.#adapter.setWidgetIcon(id, icon);
  }

  dockWidget(id: string, options: DockOptions): void {
    this.#adapter.dockWidget(id, options);
  }

  undockWidget(id: string): void {
    this.#adapter.undockWidget(id);
  }

  showSplash(id: string, show: boolean): void {
    this.#adapter.showSplash(id, show);
  }

  setWidgetError(id: string, error: unknown): void {
    this.#adapter.setWidgetError(id, error);
    this.hub.widgets.notifyError(id, error);
  }

  openExternalUrl(url: string): void {
    this.#adapter.openExternalUrl(url);
  }

  echo(type: WindowActionType, instanceId: string, args?: object): void {
    void this.messaging?.sendMessage(instanceId, type, { instanceId, ...args });
  }
}
