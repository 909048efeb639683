import type { Point } from '#common';
import { EditorNotification, NotificationDomain } from '../notification-types.ts';
import type { Project } from '../project.ts';
import { EditorMode, type WhiteboardObjectType, WhiteboardTool } from '../vocabulary.ts';
import type { FileSystem } from './file-system.ts';
import { type Enumeration, enumeration, Handle } from './handle.ts';
import type { Notifications } from './notifications.ts';
import type { EngineRect } from './renderer.ts';
import type { Toolbox } from './toolbox.ts';

/** An object on a slide, as scripts see it. */
export interface EngineObject {
  type: WhiteboardObjectType;
  uniqueId: string;
}

/** What the editor offers as soon as objects can be selected. Points and areas are in slide units. */
export interface Selection {
  isActive(id: string): boolean;
  isSelected(id: string): boolean;
  selectAll(flag: boolean): boolean;
  select(ids: readonly string[], flag: boolean): boolean;
  selectIn(area: EngineRect, flag: boolean): boolean;
  selectOrDeselectAt(point: Point, flag: boolean): boolean;
  deselect(ids: readonly string[]): boolean;
  deselectAll(): boolean;
  selectionScreenshot(): Promise<Blob>;
  selectionClipboardData(files: FileSystem, type: string): Promise<Blob>;
  selectionVideo(files: FileSystem, type: string): Promise<Blob>;
  selectionPlainText: string | undefined;
  selectionRichText: string | undefined;
  getObjectMetadataFor(id: string): unknown;
  getDrawingMetadataFor(id: string): unknown;
  getShapeMetadataFor(id: string): unknown;
  setDrawingInstrumentAngle(...values: unknown[]): boolean;
  setDrawingInstrumentColor(...values: unknown[]): boolean;
  setDrawingInstrumentArcMode(first: unknown, second: unknown, mode: Enumeration): boolean;
}

/** The tool in the user's hand, and undo and redo of what that user did. Nothing can be selected yet. */
export class Editor extends Handle {
  readonly isSuspended = false;
  readonly isReadonly = false;
  readonly isCameraFollowingZoom = false;
  readonly selectionRenderingDisabled = false;
  readonly isSelectionMoving = false;
  readonly isSelectionResizing = false;
  readonly activeObject: EngineObject | undefined;
  readonly selectedObjects: readonly EngineObject[] = [];
  readonly selectionBoundingRect: EngineRect | undefined;
  /** Absent until objects can be selected. */
  readonly selection: Selection | undefined;
  readonly #project: Project;
  readonly #toolbox: Toolbox;
  readonly #notifications: Notifications;

  constructor(project: Project, toolbox: Toolbox, notifications: Notifications) {
    super();
    this.#project = project;
    this.#toolbox = toolbox;
    this.#notifications = notifications;
  }

  get mode(): Enumeration<EditorMode> {
    return enumeration(this.#project.mode);
  }

  /** Takes up the usual tool of the mode, unless the one in hand is of that mode. */
  set mode({ value }: Enumeration<EditorMode>) {
    if (value !== this.#project.mode) this.tool = { value: usualTools[value] };
  }

  get tool(): Enumeration<WhiteboardTool> {
    return enumeration(this.#project.tool);
  }

  set tool({ value }: Enumeration<WhiteboardTool>) {
    if (!this.#project.setTool(value)) return;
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
    return this.#project.history.canUndo(this.#project.author);
  }

  get canRedo(): boolean {
    return this.#project.history.canRedo(this.#project.author);
  }

  undo(): void {
    if (!this.#project.history.undo(this.#project.author)) return;
    this.#notifications.send(NotificationDomain.Editor, EditorNotification.DidUndo);
  }

  redo(): void {
    if (!this.#project.history.redo(this.#project.author)) return;
    this.#notifications.send(NotificationDomain.Editor, EditorNotification.DidRedo);
  }

  resetUndoAndRedoStack(): void {
    this.#project.history.reset();
  }
}

const usualTools: Readonly<Record<EditorMode, WhiteboardTool>> = {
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
