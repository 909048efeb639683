import type { Remover } from '#common';
import { TransformKind } from '../editing/object-drag.ts';
import { EditorNotification, NotificationDomain } from '../notification-types.ts';
import type { Project } from '../project.ts';
import type { Item } from '../render/item.ts';
import { toCanvas } from '../render/view.ts';
import { transformBox } from '../transform.ts';
import { EditorMode, WhiteboardObjectType, WhiteboardTool } from '../vocabulary.ts';
import { type Enumeration, enumeration, Handle } from './handle.ts';
import type { Notifications } from './notifications.ts';
import type { EngineRect } from './renderer.ts';
import { Selection } from './selection.ts';
import type { Toolbox } from './toolbox.ts';

/** An object on a slide, as scripts see it. */
export interface EngineObject {
  type: WhiteboardObjectType;
  uniqueId: string;
}

/** The current tool, the selection, and undo and redo for this user. */
export class Editor extends Handle {
  readonly isSuspended = false;
  readonly selectionRenderingDisabled = false;
  readonly selection: Selection;
  readonly #project: Project;
  readonly #toolbox: Toolbox;
  readonly #notifications: Notifications;
  #undoOpening: (() => void) | undefined;

  constructor(project: Project, toolbox: Toolbox, notifications: Notifications) {
    super();
    this.#project = project;
    this.#toolbox = toolbox;
    this.#notifications = notifications;
    this.selection = new Selection(project);
    project.switchTool = (value) => {
      this.tool = { value };
    };
  }

  get isReadonly(): boolean {
    return this.#project.isReadonly;
  }

  get isCameraFollowingZoom(): boolean {
    return this.#project.views.isCameraFollowing;
  }

  get activeObject(): EngineObject | undefined {
    return outward(this.#project.selection.active);
  }

  /** The selected objects. Members of a group are represented by the group. */
  get selectedObjects(): readonly EngineObject[] {
    const { scene, selection } = this.#project;
    if (selection.active) return [];
    const groups = new Set(selection.items.flatMap(({ record }) => scene.topGroupOf(record) ?? []));
    const single = selection.items.filter(({ record }) => scene.topGroupOf(record) === undefined);
    return [
      ...single.map((item) => outward(item)!),
      ...[...groups].map((uniqueId) => ({ type: WhiteboardObjectType.Group, uniqueId })),
    ];
  }

  /** The box around the selection, in style pixels of the canvas. */
  get selectionBoundingRect(): EngineRect | undefined {
    const { selection, board } = this.#project;
    if (!selection.frame) return undefined;
    const { left, top, right, bottom } = transformBox(selection.frame.transform, selection.frame.box);
    const { zoom } = board.view;
    return {
      origin: toCanvas(board.view, { x: left, y: top }),
      size: { width: (right - left) * zoom, height: (bottom - top) * zoom },
    };
  }

  get isSelectionMoving(): boolean {
    const { liveKind } = this.#project.selection;
    return liveKind !== undefined && liveKind !== TransformKind.Resize;
  }

  get isSelectionResizing(): boolean {
    return this.#project.selection.liveKind === TransformKind.Resize;
  }

  get mode(): Enumeration<EditorMode> {
    return enumeration(this.#project.mode);
  }

  /** Switches to the default tool of the mode, unless the current tool belongs to it. */
  set mode({ value }: Enumeration<EditorMode>) {
    if (value !== this.#project.mode) this.tool = { value: defaultTools[value] };
  }

  get tool(): Enumeration<WhiteboardTool> {
    return enumeration(this.#project.tool);
  }

  set tool({ value }: Enumeration<WhiteboardTool>) {
    if (!this.#project.setTool(value)) return;
    if (this.#project.mode !== EditorMode.Select) this.#project.selection.deselectAll();
    this.#toolbox.follow();
    this.#notifications.send(NotificationDomain.Editor, EditorNotification.DidChangeTool);
    this.#notifications.send(NotificationDomain.Editor, EditorNotification.DidChangeModeOrSelectionState);
    if (this.#project.isSplit) {
      this.#notifications.send(NotificationDomain.Editor, EditorNotification.DidChangeIsSplitScreenDrawActive);
    }
  }

  get isSplitScreenDrawActive(): boolean {
    return this.#project.isSplit && this.#project.mode === EditorMode.Draw;
  }

  get canUndo(): boolean {
    return (this.#project.history.canUndo || this.#undoOpening !== undefined) && !this.isReadonly;
  }

  get canRedo(): boolean {
    return this.#project.history.canRedo && !this.isReadonly;
  }

  /**
   * Called by `undo` when no step is left. A page that replaces boards uses this to return to the previous one.
   * Undefined if there is none.
   */
  set undoOpening(undo: (() => void) | undefined) {
    this.#undoOpening = undo;
    this.#notifications.send(NotificationDomain.Editor, EditorNotification.DidChangeCanUndoRedo);
  }

  undo(): void {
    if (this.isReadonly) return;
    const { history, selection } = this.#project;
    if (!history.canUndo) {
      // A user who is editing an object wants to stay there.
      if (!selection.active) this.#undoOpening?.();
    } else if (this.#project.undo()) {
      this.#notifications.send(NotificationDomain.Editor, EditorNotification.DidUndo);
    }
  }

  redo(): void {
    if (this.isReadonly || !this.#project.redo()) return;
    this.#notifications.send(NotificationDomain.Editor, EditorNotification.DidRedo);
  }

  /** Joins all steps until the returned function is called: they are undone as one. */
  joinSteps(): Remover {
    return this.#project.joinSteps();
  }

  resetUndoAndRedoStack(): void {
    this.#project.endHistory();
  }
}

function outward(item: Item | undefined): EngineObject | undefined {
  return item && { type: item.kind.type, uniqueId: item.id };
}

const defaultTools: Readonly<Record<EditorMode, WhiteboardTool>> = {
  [EditorMode.None]: WhiteboardTool.None,
  [EditorMode.Select]: WhiteboardTool.Hand,
  [EditorMode.Draw]: WhiteboardTool.Pen,
  [EditorMode.Erase]: WhiteboardTool.LocalEraser,
  [EditorMode.Point]: WhiteboardTool.Pointer,
  [EditorMode.Fill]: WhiteboardTool.FloodFill,
  [EditorMode.CutOut]: WhiteboardTool.CutOut,
  [EditorMode.Camera]: WhiteboardTool.Camera,
  [EditorMode.AddText]: WhiteboardTool.AddText,
  [EditorMode.AddShape]: WhiteboardTool.AddShape,
};
