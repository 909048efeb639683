/*
 * Shows the engine's drawing and zoom state as fields and forwards view commands to it. Rare
 * changes refresh their field at once through a table of notifications, while the zoom factor and
 * the drawing thickness, which change quickly during a zoom, go through debouncers. Coordinates,
 * colours and the visible area aren't kept as state but asked from the engine on each call.
 * Without a context, commands do nothing and queries return undefined or false.
 */
import { DebounceMode, Debouncer, type Point } from '#common';
import {
  type EdgeInsets,
  type EngineColor,
  type EngineNotification,
  type EngineRect,
  NotificationDomain,
  RendererNotification,
  ZoomNotification,
} from '#platform/engine';
import type { ProjectContext } from '../project-context.ts';
import { initialStateOf, moduleOf } from './domain-module.ts';
import { fieldsOf, type StateOf } from './fields.ts';
import { type SlideBackground, toEngineBackground } from './slide-background.ts';

const renderer = fieldsOf((context: ProjectContext) => context.renderer);
const zoom = fieldsOf((context: ProjectContext) => context.zoom);

/**
 * The state type, its defaults and the module's base class are all derived from this object. A new
 * field also needs a notification that refreshes it, in the table below or in `notify`.
 */
const fields = {
  processingReason: renderer.mirror('processingReason', undefined),
  isPreviewingBackground: renderer.mirror('isPreviewingBackground', false),
  isZooming: zoom.mirror('isZooming', false),
  interfaceZoom: zoom.mirror('interfaceZoom', 1),
  interfaceDrawingThickness: zoom.mirror('interfaceDrawingThickness', 1),
};

export type RendererState = StateOf<typeof fields>;
export const defaultRendererState: Readonly<RendererState> = initialStateOf(fields);

/**
 * `interfaceZoom` and `interfaceDrawingThickness` are left out here because `notify` refreshes
 * them with a delay. Listing them too would bypass the debouncing.
 */
const RendererFields = moduleOf<ProjectContext, typeof fields>(fields, {
  [NotificationDomain.Renderer]: {
    [RendererNotification.DidChangeProcessingReason]: ['processingReason'],
    [RendererNotification.DidChangeIsPreviewingBackground]: ['isPreviewingBackground'],
  },
  [NotificationDomain.Zoom]: { [ZoomNotification.DidChangeIsZooming]: ['isZooming'] },
});

/** Minimum time between two updates to the host while zooming. */
const zoomInterval = 200;

/** How the slide is drawn on the canvas, and which part of it is in view. */
export class RendererModule extends RendererFields {
  /**
   * The keys are the notification types, so `notify` finds the debouncer by type. Each value has
   * its own, so that an update of one can't take the place of an update of the other.
   */
  readonly #zoomRefreshes = {
    [ZoomNotification.DidChangeInterfaceZoom]: new Debouncer(zoomInterval, DebounceMode.LATEST),
    [ZoomNotification.DidChangeInterfaceDrawingThickness]: new Debouncer(zoomInterval, DebounceMode.LATEST),
  };

  protected override notify(notification: EngineNotification): void {
    super.notify(notification);
    if (notification.domain.value !== NotificationDomain.Zoom) return;
    if (notification.type === ZoomNotification.DidChangeInterfaceZoom) {
      // The callback names the field but carries no value, so a delayed refresh reads what the
      // engine has when it runs.
      this.#zoomRefreshes[notification.type].processEvent(() => this.refresh(['interfaceZoom']));
    } else if (notification.type === ZoomNotification.DidChangeInterfaceDrawingThickness) {
      this.#zoomRefreshes[notification.type].processEvent(() => this.refresh(['interfaceDrawingThickness']));
    }
  }

  protected override destroy(): void {
    // Cancelled before the base class is torn down, so that no waiting refresh runs on a destroyed
    // module.
    for (const refresh of Object.values(this.#zoomRefreshes)) refresh.cancel();
    super.destroy();
  }

  /** The arguments aren't used, because the engine reads the canvas's size itself. */
  updateCanvasSize(_width?: number, _height?: number, _pixelRatio?: number): void {
    this.context?.onDisplaySizeOrPixelRatioUpdate();
  }

  update(_width?: number, _height?: number): void {
    this.updateCanvasSize();
  }

  modelPointFromInterfacePoint(point: Point): Point | undefined {
    return this.context?.renderer.modelPointFromInterfacePoint(point);
  }

  interfacePointFromModelPoint(point: Point): Point | undefined {
    return this.context?.renderer.interfacePointFromModelPoint(point);
  }

  /** The parts of the canvas that the user interface covers. */
  setUIEdgeInsets(insets: EdgeInsets): void {
    this.context?.renderer.setUIEdgeInsets(insets);
  }

  colorAt(point: Point): EngineColor | undefined {
    return this.context?.renderer.colorAt(point);
  }

  /**
   * The background is converted first, because the engine expects wrapped enum values. The state's
   * `isPreviewingBackground` follows only when the engine notifies.
   */
  startPreviewingBackground(background: SlideBackground): void {
    this.context?.renderer.startPreviewingBackground(toEngineBackground(background));
  }

  previewBackground(background: SlideBackground): void {
    this.context?.renderer.previewBackground(toEngineBackground(background));
  }

  endPreviewingBackground(): void {
    this.context?.renderer.endPreviewingBackground();
  }

  /**
   * Not part of the state, so listeners aren't told when it changes, and it has to be asked again
   * after a move or zoom.
   */
  visibleModelRect(): EngineRect | undefined {
    return this.context?.zoom.visibleModelRect();
  }

  /**
   * Returns the engine's answer, or false without a context. The two move methods do the same.
   */
  zoomToFit(target: EngineRect): boolean {
    return this.context?.zoom.zoomToFit(target) ?? false;
  }

  moveByModel(delta: Point): boolean {
    return this.context?.zoom.moveByModel(delta) ?? false;
  }

  moveByInterface(delta: Point): boolean {
    return this.context?.zoom.moveByInterface(delta) ?? false;
  }
}
