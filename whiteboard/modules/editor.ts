/*
 * Gives the host the state of the engine's editor, and methods that act on it or on its selection.
 * One table says how a value is read from `context.editor`, and a second one says which values are
 * copied into the store when a notification arrives. The properties ask the engine at the moment
 * they are read, so they can be ahead of the store. Methods that change something leave the store
 * alone, and it catches up with the matching notification.
 */
import type { Point, Remover } from '#common';
import {
  type Editor,
  EditorMode,
  type EngineNotification,
  type EngineObject,
  type EngineRect,
  type FileSystem,
  NotificationDomain,
  type Selection,
  EditorNotification as Type,
  WhiteboardObjectType,
  WhiteboardTool,
} from '#platform/engine';
import { ClipboardType } from '../clipboard-items.ts';
import type { ProjectContext } from '../project-context.ts';
import { initialStateOf, type ModuleOptions, moduleOf } from './domain-module.ts';
import { type Field, fieldsOf, type StateOf } from './fields.ts';

/**
 * The writable variants from `fieldsOf` are left out, so `moduleOf` makes no setters here.
 * `setMode` and `setTool` are written by hand below.
 */
const { mirror, mirrorChoice } = fieldsOf((context: ProjectContext) => context.editor);

/** A field that is computed from the editor. */
function derived(read: (editor: Editor) => boolean): Field<ProjectContext, boolean> {
  return { read: ({ editor }) => read(editor), fallback: false, initial: false };
}

const hasActive = ({ activeObject }: Editor) => activeObject !== undefined;
const hasSelected = ({ selectedObjects }: Editor) => (selectedObjects?.length ?? 0) > 0;
const activeIs = (type: WhiteboardObjectType) => derived(({ activeObject }) => activeObject?.type === type);

const selectedObjects: Field<ProjectContext, readonly EngineObject[] | undefined> = {
  read: ({ editor }) => editor.selectedObjects,
  fallback: undefined,
  initial: undefined,
};

/**
 * A key is at once the property on the module, the name in the store's state and the name used in
 * the lists of notifications below.
 */
const fields = {
  canUndo: mirror('canUndo', false),
  canRedo: mirror('canRedo', false),
  isSuspended: mirror('isSuspended', false),
  isReadonly: mirror('isReadonly', false),
  isCameraFollowingZoom: mirror('isCameraFollowingZoom', false),
  mode: mirrorChoice('mode', EditorMode.None),
  tool: mirrorChoice('tool', WhiteboardTool.None),
  activeObject: mirror('activeObject', undefined),
  selectedObjects,
  selectionBoundingRect: {
    ...mirror('selectionBoundingRect', undefined),
    /** Undefined for a selection without an extent, because it has no frame. */
    read: ({ editor }: ProjectContext) => {
      const rect = editor.selectionBoundingRect;
      // A size of 120 × 0 gives undefined, and so does a rectangle without a size. Both sides have
      // to be nonzero.
      return rect?.size?.width && rect.size.height ? rect : undefined;
    },
  },
  selectionRenderingDisabled: mirror('selectionRenderingDisabled', false),
  isSelectionMoving: mirror('isSelectionMoving', false),
  isSelectionResizing: mirror('isSelectionResizing', false),
  hasSelectedObjects: derived(hasSelected),
  hasActiveObject: derived(hasActive),
  hasActiveOrSelectedObjects: derived((editor) => hasActive(editor) || hasSelected(editor)),
  isTextEditing: activeIs(WhiteboardObjectType.Text),
  isEquationEditing: activeIs(WhiteboardObjectType.Equation),
  isSplitScreenDrawActive: mirror('isSplitScreenDrawActive', false),
};

const videoType = 'video/mp4';

export type EditorState = StateOf<typeof fields>;
export const defaultEditorState: Readonly<EditorState> = initialStateOf(fields);

/**
 * What depends on the active object or the selected objects. The store keeps copies and doesn't
 * compute the derived values itself, so a new field that is derived from these objects has to be
 * added here, or its copy goes stale when the selection changes.
 */
const selection = [
  'activeObject',
  'selectedObjects',
  'hasActiveObject',
  'hasSelectedObjects',
  'hasActiveOrSelectedObjects',
  'isTextEditing',
  'isEquationEditing',
] as const;

/**
 * The start and the end of a move or resize read the frame along with the flags. `notify` drops
 * the frame's own notifications in between, so without this the store would keep the frame from
 * before the move.
 */
const EditorFields = moduleOf<ProjectContext, typeof fields>(fields, {
  [NotificationDomain.Editor]: {
    [Type.DidChangeCanUndoRedo]: ['canUndo', 'canRedo'],
    [Type.DidChangeIsCameraFollowingZoom]: ['isCameraFollowingZoom'],
    [Type.DidChangeReadonly]: ['isReadonly'],
    [Type.DidChangeSuspended]: ['isSuspended'],
    [Type.DidChangeSelectionBoundingRect]: ['selectionBoundingRect'],
    [Type.DidChangeSelectionRenderingDisabled]: ['selectionRenderingDisabled'],
    [Type.DidChangeIsSelectionMoving]: ['isSelectionMoving', 'isSelectionResizing', 'selectionBoundingRect'],
    [Type.DidChangeIsSelectionResizing]: ['isSelectionMoving', 'isSelectionResizing', 'selectionBoundingRect'],
    [Type.DidChangeModeOrSelectionState]: ['mode', ...selection],
    [Type.DidRestoreModeAndSelectionStateAfterSuspend]: [
      'mode',
      'isSuspended',
      'isReadonly',
      'selectionBoundingRect',
      'selectionRenderingDisabled',
      ...selection,
    ],
    [Type.DidChangeTool]: ['tool'],
    [Type.DidChangeIsSplitScreenDrawActive]: ['isSplitScreenDrawActive'],
  },
});

/** The current tool, the selection, undo and redo. */
export class EditorModule extends EditorFields {
  #files: FileSystem | undefined;

  protected override initialize(options: ModuleOptions<ProjectContext, EditorState>): void {
    this.#files = options.engine.FS;
    super.initialize(options);
  }

  protected override notify(notification: EngineNotification): void {
    const { domain, type } = notification;
    // The flags come from the store, so they are those of the last notification handled, not the
    // engine's present ones.
    const state = this.store?.getState();
    // While the selection is moved or resized, its frame stays as it is. It is updated at the end.
    const isFrame = domain.value === NotificationDomain.Editor && type === Type.DidChangeSelectionBoundingRect;
    // For example, once `isSelectionMoving` is true in the store, ten changes of the frame are
    // ignored. The notification that ends the move then copies the false flag and the final frame
    // together. The property `selectionBoundingRect` still gives the engine's current frame
    // throughout.
    if (isFrame && (state?.isSelectionMoving || state?.isSelectionResizing)) return;
    super.notify(notification);
  }

  setMode(value: EditorMode): void {
    // The engine keeps enumerations as records, so the value is wrapped here, just as
    // `mirrorChoice` unwraps it on reading.
    if (this.context) this.context.editor.mode = { value };
  }

  setTool(value: WhiteboardTool): void {
    if (this.context) this.context.editor.tool = { value };
  }

  undo(): void {
    this.context?.editor.undo();
  }

  redo(): void {
    this.context?.editor.redo();
  }

  /** Joins all steps until the returned function is called, as while a colour is dragged: they are undone as one. */
  joinSteps(): Remover {
    // Without a project the caller still gets a function, so it can end the joining without a
    // check.
    return this.context?.editor.joinSteps() ?? (() => {});
  }

  resetUndoAndRedoStack(): void {
    this.context?.editor.resetUndoAndRedoStack();
  }

  isActive(id: string): boolean {
    return this.#selection?.isActive(id) ?? false;
  }

  isSelected(id: string): boolean {
    return this.#selection?.isSelected(id) ?? false;
  }

  /**
   * The flag reaches the engine unchanged, here and in the next three methods, and is false if
   * left out.
   */
  selectAll(flag = false): boolean {
    return this.#selection?.selectAll(flag) ?? false;
  }

  select(ids: readonly string[], flag = false): boolean {
    return this.#selection?.select(ids, flag) ?? false;
  }

  selectIn(area: EngineRect, flag = false): boolean {
    return this.#selection?.selectIn(area, flag) ?? false;
  }

  selectOrDeselectAt(point: Point, flag = false): boolean {
    return this.#selection?.selectOrDeselectAt(point, flag) ?? false;
  }

  deselect(ids: readonly string[]): boolean {
    return this.#selection?.deselect(ids) ?? false;
  }

  deselectAll(): boolean {
    return this.#selection?.deselectAll() ?? false;
  }

  /** Ends the editing of the active object and leaves it selected. */
  deactivateCurrentObject(): boolean {
    // Selecting the object by its id is what ends the editing. With no active object nothing is
    // selected, and the result is false.
    return this.activeObject ? this.select([this.activeObject.uniqueId]) : false;
  }

  /** The next three reject while nothing can be selected. */
  selectionScreenshot(): Promise<Blob> {
    // The rejection carries no reason, so a handler gets undefined instead of an error.
    return this.#selection?.selectionScreenshot() ?? Promise.reject();
  }

  selectionClipboardData(): Promise<Blob> {
    const files = this.#files;
    return (files && this.#selection?.selectionClipboardData(files, ClipboardType.Selection)) ?? Promise.reject();
  }

  selectionVideo(): Promise<Blob> {
    const files = this.#files;
    return (files && this.#selection?.selectionVideo(files, videoType)) ?? Promise.reject();
  }

  /** Returns a function that deletes the present selection, even if another one has been made by then. */
  selectionRemover(): () => boolean {
    return this.#selection?.selectionRemover() ?? (() => false);
  }

  get selectionPlainText(): string | undefined {
    return this.#selection?.selectionPlainText;
  }

  get selectionRichText(): string | undefined {
    return this.#selection?.selectionRichText;
  }

  getObjectMetadataFor(id: string): unknown {
    return this.#selection?.getObjectMetadataFor(id);
  }

  getDrawingMetadataFor(id: string): unknown {
    return this.#selection?.getDrawingMetadataFor(id);
  }

  getShapeMetadataFor(id: string): unknown {
    return this.#selection?.getShapeMetadataFor(id);
  }

  setDrawingInstrumentAngle(...values: [unknown, unknown, unknown]): boolean {
    return this.#selection?.setDrawingInstrumentAngle(...values) ?? false;
  }

  setDrawingInstrumentColor(...values: [unknown, unknown, unknown]): boolean {
    return this.#selection?.setDrawingInstrumentColor(...values) ?? false;
  }

  setDrawingInstrumentArcMode(first: unknown, second: unknown, mode: number): boolean {
    return this.#selection?.setDrawingInstrumentArcMode(first, second, { value: mode }) ?? false;
  }

  /**
   * Looked up again on each call and not kept, so after `destroy` the methods above get undefined
   * and use their fallbacks.
   */
  get #selection(): Selection | undefined {
    return this.context?.editor.selection;
  }
}
