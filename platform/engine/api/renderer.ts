import type { Point, Size } from '#common';
import type { EngineColor } from '../color.ts';
import { NotificationDomain, RendererNotification } from '../notification-types.ts';
import type { Project } from '../project.ts';
import { toCanvas, toSlide } from '../render/view.ts';
import { type EdgeInsets, zoomToFit } from '../zooming.ts';
import { type EngineBackground, fromApiBackground } from './background.ts';
import { Handle } from './handle.ts';
import type { Notifications } from './notifications.ts';

export interface EngineRect {
  origin: Point;
  size: Size;
}

/** How the slide is drawn on the canvas. The interface's points are style pixels from the canvas's corner. */
export class Renderer extends Handle {
  /** Always undefined: no operation makes the user wait. */
  readonly processingReason = undefined;
  readonly #project: Project;
  readonly #notifications: Notifications;

  constructor(project: Project, notifications: Notifications) {
    super();
    this.#project = project;
    this.#notifications = notifications;
  }

  get isPreviewingBackground(): boolean {
    return this.#project.preview !== undefined;
  }

  modelPointFromInterfacePoint(point: Point): Point {
    return toSlide(this.#project.board.view, point);
  }

  interfacePointFromModelPoint(point: Point): Point {
    return toCanvas(this.#project.board.view, point);
  }

  /** Sets which margins of the canvas the user interface covers. Nothing is fitted there. */
  setUIEdgeInsets(insets: EdgeInsets): void {
    this.#project.insets = insets;
    this.#project.views.uncoveredPartChanged();
  }

  colorAt(point: Point): EngineColor | undefined {
    const pixel = this.#project.board.colorAt(point);
    return pixel && { red: pixel[0]!, green: pixel[1]!, blue: pixel[2]!, alpha: pixel[3]! };
  }

  startPreviewingBackground(background: EngineBackground): void {
    this.#show(background);
  }

  previewBackground(background: EngineBackground): void {
    if (this.isPreviewingBackground) this.#show(background);
  }

  endPreviewingBackground(): void {
    this.#show(undefined);
  }

  #show(preview: EngineBackground | undefined): void {
    const wasPreviewing = this.isPreviewingBackground;
    this.#project.previewBackground(preview && fromApiBackground(preview));
    if (wasPreviewing === this.isPreviewingBackground) return;
    this.#notifications.send(NotificationDomain.Renderer, RendererNotification.DidChangeIsPreviewingBackground);
  }
}

/** The zoom of the slide. */
export class Zoom extends Handle {
  readonly #project: Project;

  constructor(project: Project) {
    super();
    this.#project = project;
  }

  get isZooming(): boolean {
    return this.#project.views.isZooming;
  }

  get interfaceZoom(): number {
    return this.#project.board.view.zoom;
  }

  get interfaceDrawingThickness(): number {
    return this.#project.views.drawingThickness;
  }

  visibleModelRect(): EngineRect {
    const { view, size } = this.#project.board;
    return {
      origin: { x: view.x, y: view.y },
      size: { width: size.width / view.zoom, height: size.height / view.zoom },
    };
  }

  /** Zooms to a part of the slide, as large as it fits between the insets. */
  zoomToFit({ origin, size }: EngineRect): boolean {
    const { x, y } = origin;
    return zoomToFit(this.#project, { left: x, top: y, right: x + size.width, bottom: y + size.height });
  }

  moveByModel({ x, y }: Point): boolean {
    const { view } = this.#project.board;
    return this.#project.views.look({ ...view, x: view.x + x, y: view.y + y });
  }

  moveByInterface({ x, y }: Point): boolean {
    const { zoom } = this.#project.board.view;
    return this.moveByModel({ x: x / zoom, y: y / zoom });
  }
}
