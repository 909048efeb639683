import { isWithin, unionBox } from './boxes.ts';
import { EditorNotification, NotificationDomain, ZoomNotification } from './notification-types.ts';
import { isSame } from './observable-values.ts';
import type { Project } from './project.ts';
import type { Item } from './render/item.ts';
import { homeView, sameView, type View } from './render/view.ts';
import type { SharedView } from './sharing/others-layer.ts';
import { thicknessOf } from './tool-settings.ts';
import { frameInView, showWhole, uncoveredView, zoomToFit } from './zooming.ts';

/** The part of each slide that this user has in view, and the frame of a recording, which may follow her. */
export class SlideViews {
  readonly #project: Project;
  readonly #changed: () => void;
  /** The view of each slide that this user has left. */
  readonly #views = new Map<string, View>();
  /** The slide that the present view belongs to. */
  #slide: string;
  /** Returns the view of the shared board’s host; undefined while this user is the host, or alone. */
  hostView: () => SharedView | undefined = () => undefined;
  /** Whether the view of the current slide is still the one in which it was first shown. */
  #isUntouched = true;
  /** Whether all that the host sees is shown, and this user hasn't moved the view since. */
  #isHostsView = false;
  #isZooming = false;
  #isCameraFollowing = false;
  #drawingThickness: number;

  /** `changed` is called after every change, to check again which actions are possible. */
  constructor(project: Project, changed: () => void) {
    this.#project = project;
    this.#changed = changed;
    this.#slide = project.slides.currentId;
    this.#drawingThickness = this.drawingThickness;
  }

  get isZooming(): boolean {
    return this.#isZooming;
  }

  /** Whether the frame that a recording shows follows this user's view. */
  get isCameraFollowing(): boolean {
    return this.#isCameraFollowing;
  }

  set isCameraFollowing(isFollowing: boolean) {
    if (isFollowing === this.#isCameraFollowing) return;
    this.#isCameraFollowing = isFollowing;
    this.#moveCamera();
    this.#project.notify(NotificationDomain.Editor, EditorNotification.DidChangeIsCameraFollowingZoom);
    this.#changed();
  }

  /** Thickness of a new line on the canvas (style pixels). */
  get drawingThickness(): number {
    const { drawing, board } = this.#project;
    return drawing[thicknessOf(drawing.lineType)] * board.view.zoom;
  }

  /** Changes the view. `isGoingOn` is true while the user is still zooming. Returns whether the view has changed. */
  look(view: View, isGoingOn = false): boolean {
    const { board, notify } = this.#project;
    this.#isUntouched = false;
    this.#isHostsView = false;
    const before = board.view;
    const hasMoved = !sameView(before, view);
    const hasCome = !isGoingOn && (hasMoved || this.#isZooming);
    if (hasMoved) board.look(view);
    if (hasCome) this.#moveCamera();
    if (isGoingOn !== this.#isZooming) {
      this.#isZooming = isGoingOn;
      notify(NotificationDomain.Zoom, ZoomNotification.DidChangeIsZooming);
    }
    if (before.zoom !== view.zoom) {
      notify(NotificationDomain.Zoom, ZoomNotification.DidChangeInterfaceZoom);
      this.tellDrawingThickness();
    }
    if (hasMoved) this.#changed();
    return hasMoved;
  }

  /** Restores the view of a slide: now, or when that slide is shown again. */
  restore(slide: string, view: View): void {
    if (slide === this.#project.slides.currentId) this.look(view);
    else this.#views.set(slide, view);
  }

  /**
   * Called when another slide is shown. Restores its view. A slide that is seen for the first time is shown whole, and
   * no bar covers the pages of documents, which are read to their last line.
   */
  slideChanged(): void {
    const { slides, board, scene } = this.#project;
    this.#views.set(this.#slide, board.view);
    this.#slide = slides.currentId;
    const known = this.#views.get(this.#slide);
    this.look(known ?? homeView);
    if (known) return;
    const seen = scene.items.filter(({ isSeen }) => isSeen);
    const { width, height } = board.size;
    const window = { left: 0, top: 0, right: width, bottom: height };
    const uncovered = uncoveredView(this.#project);
    const isWhole = ({ roughBounds, record }: Item) =>
      isWithin(roughBounds, record.kind === 'document' ? uncovered : window);
    if (!seen.every(isWhole)) zoomToFit(this.#project, seen.map(({ roughBounds }) => roughBounds).reduce(unionBox), 1);
    this.#isUntouched = true;
    this.showWhereHostWrites();
  }

  /**
   * Shows what the host sees as soon as the slide is empty or has something out of view: on the small canvas of a phone,
   * she would write where nobody looks. Does nothing once this user has moved the view or drawn.
   */
  showWhereHostWrites(): void {
    const { scene, board, history } = this.#project;
    const host = this.hostView();
    if (!this.#isUntouched || host?.slide !== this.#slide || history.canUndo) return;
    if (host.width <= board.size.width && host.height <= board.size.height) return;
    const { left, top, right, bottom } = uncoveredView(this.#project);
    // Something that just fits may lie a rounding error outside.
    const inView = { left: left - 1, top: top - 1, right: right + 1, bottom: bottom + 1 };
    const seen = scene.items.filter(({ isSeen }) => isSeen);
    if (seen.length === 0 || !seen.every(({ roughBounds }) => isWithin(roughBounds, inView))) this.#showHostsView(host);
  }

  /** Called when the canvas has another size, as after a phone was turned, or when the page covers another part of it. */
  uncoveredPartChanged(): void {
    const host = this.hostView();
    if (this.#isHostsView && host?.slide === this.#slide) this.#showHostsView(host);
    else this.showWhereHostWrites();
  }

  #showHostsView(host: SharedView): void {
    showWhole(this.#project, host);
    this.#isHostsView = true;
  }

  /** Forgets the views, because the slides were replaced. */
  clear(): void {
    this.#views.clear();
  }

  /** Notifies listeners if new lines have another thickness than before. */
  tellDrawingThickness(): void {
    const thickness = this.drawingThickness;
    if (isSame(thickness, this.#drawingThickness)) return;
    this.#drawingThickness = thickness;
    this.#project.notify(NotificationDomain.Zoom, ZoomNotification.DidChangeInterfaceDrawingThickness);
  }

  /** Moves the recording's frame to what is in view. Undo doesn't revert this. */
  #moveCamera(): void {
    const { scene, shownScene, board, slides, record } = this.#project;
    // While a recording is played, the view isn't the user's choice.
    if (!this.#isCameraFollowing || shownScene !== scene) return;
    const value = frameInView(board, record.size);
    // The canvas has no layout yet.
    if (value.width === 0) return;
    this.#project.runWithoutUndo([{ type: 'set', id: slides.currentId, field: 'camera', value }]);
    board.live.changed();
  }
}
