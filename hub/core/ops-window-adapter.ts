/*
 * Passes window operations on to the callbacks of a real window system after the store adapter has
 * applied them to the records. The `&&` in the overrides stops the forwarding when the record
 * adapter returns false, for example because a widget may not be minimized. The callbacks are
 * optional and their results are ignored, so the returned boolean speaks for the records alone.
 */
import { clamp } from '#common';
import { StoreWindowAdapter } from './store-window-adapter.ts';
import type {
  AlwaysOnTopOptions,
  DockOptions,
  MoveOptions,
  ResizeOptions,
  WindowOperations,
  WindowOps,
} from './window-adapter.ts';

/** Applies operations to the records first and then to the real windows. One that a record forbids changes neither. */
export class OpsWindowAdapter extends StoreWindowAdapter {
  readonly #ops: WindowOps;

  constructor(hub: ConstructorParameters<typeof StoreWindowAdapter>[0], { ops }: { ops: WindowOps }) {
    super(hub);
    this.#ops = ops;
  }

  override moveWidgetToTop(id: string): boolean {
    return super.moveWidgetToTop(id) && this.#run('moveWidgetToTop', id);
  }

  /**
   * The inherited method calls `this.moveWidgetToTop`, which is the override above. The real
   * window therefore gets `moveWidgetToTop` first and `focusWidget` second.
   */
  override focusWidget(id: string): boolean {
    return super.focusWidget(id) && this.#run('focusWidget', id);
  }

  override moveWidget(id: string, options: MoveOptions): boolean {
    return super.moveWidget(id, options) && this.#run('moveWidget', id, options);
  }

  override resizeWidget(id: string, options: ResizeOptions): boolean {
    return super.resizeWidget(id, options) && this.#run('resizeWidget', id, options);
  }

  override minimizeWidget(id: string): boolean {
    return super.minimizeWidget(id) && this.#run('minimizeWidget', id);
  }

  override maximizeWidget(id: string): boolean {
    return super.maximizeWidget(id) && this.#run('maximizeWidget', id);
  }

  override restoreWidget(id: string): boolean {
    return super.restoreWidget(id) && this.#run('restoreWidget', id);
  }

  /**
   * Raises the widget through the override of `moveWidgetToTop` too, so that operation reaches the
   * window before this one.
   */
  override setWidgetAlwaysOnTop(id: string, options: AlwaysOnTopOptions): boolean {
    return super.setWidgetAlwaysOnTop(id, options) && this.#run('setWidgetAlwaysOnTop', id, options);
  }

  override hideWidget(id: string): boolean {
    return super.hideWidget(id) && this.#run('hideWidget', id);
  }

  override showWidget(id: string): boolean {
    return super.showWidget(id) && this.#run('showWidget', id);
  }

  override setWidgetOpacity(id: string, opacity: number): boolean {
    // Clamped here as well, so that the window gets the same value as the record: 1.4 becomes 1
    // for both.
    const possible = clamp(opacity, 0, 1);
    return super.setWidgetOpacity(id, possible) && this.#run('setWidgetOpacity', id, possible);
  }

  override setWidgetTitle(id: string, title: string): boolean {
    return super.setWidgetTitle(id, title) && this.#run('setWidgetTitle', id, title);
  }

  override setWidgetIcon(id: string, icon: string): boolean {
    return super.setWidgetIcon(id, icon) && this.#run('setWidgetIcon', id, icon);
  }

  override setWidgetFullscreen(id: string, on: boolean): boolean {
    if (!super.setWidgetFullscreen(id, on)) return false;
    // The inherited method only checks the permission, so the state has to be stored here.
    this.store.modifyWidget(id, { isFullscreen: on });
    return this.#run('setWidgetFullscreen', id, on);
  }

  override dockWidget(id: string, options: DockOptions): boolean {
    return super.dockWidget(id, options) && this.#run('dockWidget', id, options);
  }

  /** Changes the window first, because it needs the position that the record is about to lose. */
  override undockWidget(id: string): boolean {
    // Repeats the permission check of the inherited method, because the window must not change if
    // that is about to refuse.
    if (this.store.getWidget(id)?.allowDock === true) this.#run('undockWidget', id);
    return super.undockWidget(id);
  }

  override showSplash(id: string, show: boolean): boolean {
    return super.showSplash(id, show) && this.#run('showSplash', id, show);
  }

  override setWidgetError(id: string, error: unknown): boolean {
    return super.setWidgetError(id, error) && this.#run('setWidgetError', id, error);
  }

  /**
   * Replaces the inherited behaviour entirely: without a callback, nothing opens.
   */
  override openExternalUrl(url: string): void {
    if (url) this.#ops.openExternalUrl?.(url);
  }

  #run<Name extends keyof WindowOperations>(name: Name, id: string, ...args: WindowOperations[Name]): true {
    const operation = this.#ops[name] as ((instanceId: string, ...args: unknown[]) => unknown) | undefined;
    // `call` keeps the callbacks' own `this`. A missing callback counts as success.
    operation?.call(this.#ops, id, ...args);
    return true;
  }
}
