import {
  type AlwaysOnTopOptions,
  type DockOptions,
  type MoveOptions,
  type OpenerOptions,
  type ResizeOptions,
  WindowActionType,
} from '#hub';
import { WidgetPlugin } from './widget-plugin.ts';

/** Requests actions on a widget's window: by default this widget's own. */
export class WindowPlugin extends WidgetPlugin {
  readonly id = 'quilvane.window';
  readonly name = 'Window Plugin (Widget)';
  readonly version = '1.0.0';
  readonly #tellFocus = () => this.#report(WindowActionType.Focus);
  readonly #tellBlur = () => this.#report(WindowActionType.Blur);

  override initialize(): void {
    if (!this.messaging || !this.sdk) throw new Error('[WindowPlugin] Plugin not properly initialized');
    globalThis.window?.addEventListener('focus', this.#tellFocus);
    globalThis.window?.addEventListener('blur', this.#tellBlur);
  }

  override destroy(): void {
    globalThis.window?.removeEventListener('focus', this.#tellFocus);
    globalThis.window?.removeEventListener('blur', this.#tellBlur);
  }

  requestMove(options: MoveOptions): Promise<void> {
    return this.#ask(WindowActionType.Move, options);
  }

  requestResize(options: ResizeOptions): Promise<void> {
    return this.#ask(WindowActionType.Resize, options);
  }

  requestFocus(instanceId?: string): Promise<void> {
    return this.#ask(WindowActionType.Focus, { instanceId });
  }

  requestClose(instanceId?: string): Promise<void> {
    return this.#ask(WindowActionType.Close, { instanceId });
  }

  requestCloseAll(excludeTypes?: readonly string[]): Promise<void> {
    return this.#ask(WindowActionType.CloseAll, { excludeTypes });
  }

  requestOpen(options: OpenerOptions & { type?: string }): Promise<void> {
    return this.#ask(WindowActionType.OpenNew, options);
  }

  requestMinimize(): Promise<void> {
    return this.#ask(WindowActionType.Minimize);
  }

  requestMaximize(): Promise<void> {
    return this.#ask(WindowActionType.Maximize);
  }

  requestRestore(): Promise<void> {
    return this.#ask(WindowActionType.Restore);
  }

  setAlwaysOnTop(options: AlwaysOnTopOptions): Promise<void> {
    return this.#ask(WindowActionType.SetAlwaysOnTop, options);
  }

  setFullscreen(on: boolean): Promise<void> {
    const action = on ? WindowActionType.EnterFullscreen : WindowActionType.LeaveFullscreen;
    return this.#ask(action, { fullscreen: on });
  }

  setTitle(title: string): Promise<void> {
    return this.#ask(WindowActionType.SetTitle, { title });
  }

  setIcon(icon: string): Promise<void> {
    return this.#ask(WindowActionType.SetIcon, { icon });
  }

  setOpacity(opacity: number): Promise<void> {
    return this.#ask(WindowActionType.SetOpacity, { opacity });
  }

  hide(instanceId?: string): Promise<void> {
    return this.#ask(WindowActionType.Hide, { instanceId });
  }

  show(instanceId?: string): Promise<void> {
    return this.#ask(WindowActionType.Show, { instanceId });
  }

  async showSplash({
    loading,
    error,
    instanceId,
  }: {
    loading?: boolean;
    error?: unknown;
    instanceId?: string;
  }): Promise<void> {
    if (loading) await this.#ask(WindowActionType.ShowSplash, { instanceId });
    else if (error) await this.reportError(error, instanceId);
  }

  hideSplash(instanceId?: string): Promise<void> {
    return this.#ask(WindowActionType.HideSplash, { instanceId });
  }

  dock(options: DockOptions): Promise<void> {
    return this.#ask(WindowActionType.Dock, options);
  }

  undock(): Promise<void> {
    return this.#ask(WindowActionType.Undock);
  }

  openExternalUrl(url: string): Promise<void> {
    return this.#ask(WindowActionType.OpenExternalUrl, { url });
  }

  reportError(error: unknown, instanceId?: string): Promise<void> {
    return this.#ask(WindowActionType.Error, { instanceId, error });
  }

  async #ask(action: WindowActionType, args?: object): Promise<void> {
    await this.messaging?.invokeHub(action, args);
  }

  /** Reports a change. Errors are ignored, because the next change of the focus is reported again. */
  #report(action: WindowActionType): void {
    this.#ask(action).catch(() => {});
  }
}
