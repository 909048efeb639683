import type { Size } from '#common';
import type { EngineColor } from './color.ts';
import { colorToHex } from './color.ts';
import { type Change, type Slide, WhiteboardDocument } from './document/document.ts';
import { History } from './document/history.ts';
import {
  EditorNotification,
  NotificationDomain,
  ToolsConfigurationNotification,
  ZoomNotification,
} from './notification-types.ts';
import { Board, type Screen } from './render/board.ts';
import { sameView, type View } from './render/view.ts';
import type { Settings } from './settings.ts';
import { Strokes } from './strokes.ts';
import { type DrawingSettings, defaultToolSettings, thicknessOf } from './tool-settings.ts';
import { isSame, Values } from './values.ts';
import { DrawSplitMode, EditorMode, LineType, WhiteboardTool } from './vocabulary.ts';

export interface ProjectOptions {
  name: string;
  size: Size;
  screen: Screen;
  settings: Values<Settings>;
  /** Told of every change, after it. */
  notify(domain: NotificationDomain, type: number, value?: object): void;
  /** The slide, what is done on it or how it is seen has changed: what the user may do now is worth a look. */
  changed(): void;
  /** Something went wrong where no caller could hear it. */
  failed(error: unknown): void;
}

/** A whiteboard that is open: its document, its history, and what the user does with it. */
export class Project {
  name: string;
  readonly size: Size;
  readonly settings: Values<Settings>;
  readonly document: WhiteboardDocument;
  readonly history: History;
  readonly board: Board;
  readonly strokes: Strokes;
  readonly toolSettings = new Values(defaultToolSettings, (name) => this.#toolSettingChanged(name));
  /** Commands bear it, so that each user takes back what is theirs. */
  readonly author = crypto.randomUUID();
  readonly slideId = crypto.randomUUID();
  readonly #notify: ProjectOptions['notify'];
  readonly #changed: () => void;
  #tool: WhiteboardTool = WhiteboardTool.None;
  #isZooming = false;
  #drawingThickness: number;

  constructor({ name, size, screen, settings, notify, changed, failed }: ProjectOptions) {
    this.name = name;
    this.size = size;
    this.settings = settings;
    this.#notify = notify;
    this.#changed = changed;
    this.document = new WhiteboardDocument([this.slideId], (_slide, before, after) => {
      this.board.objectChanged(before, after);
      changed();
    });
    this.history = new History(this.document, () =>
      notify(NotificationDomain.Editor, EditorNotification.DidChangeCanUndoRedo),
    );
    this.board = new Board(screen, this.slide, () => this.document.topOrder, failed);
    this.strokes = new Strokes({
      board: this.board,
      document: this.document,
      slide: () => this.slide,
      run: (changes) => this.run(changes),
      changed,
    });
    this.#drawingThickness = this.interfaceDrawingThickness;
  }

  get slide(): Slide {
    return this.document.slide(this.slideId)!;
  }

  get tool(): WhiteboardTool {
    return this.#tool;
  }

  get mode(): EditorMode {
    return modes[this.#tool];
  }

  /** Answers whether the tool has become another one. The caller tells once the new tool works. */
  setTool(tool: WhiteboardTool): boolean {
    if (tool === this.#tool) return false;
    this.#tool = tool;
    const lineType = lineTypes[tool];
    if (lineType !== undefined) this.setDrawing({ lineType });
    return true;
  }

  get drawing(): DrawingSettings {
    return this.toolSettings.get('singleUserDrawing');
  }

  setDrawing(values: Partial<DrawingSettings>): void {
    this.toolSettings.set('singleUserDrawing', { ...this.drawing, ...values });
  }

  get isSplit(): boolean {
    return this.toolSettings.get('drawToolSplitMode') !== DrawSplitMode.None;
  }

  run(changes: readonly Change[]): void {
    this.history.run(this.author, changes);
  }

  get isZooming(): boolean {
    return this.#isZooming;
  }

  /** How thick a new line appears on the canvas. */
  get interfaceDrawingThickness(): number {
    return this.drawing[thicknessOf(this.drawing.lineType)] * this.board.view.zoom;
  }

  /** `isGoingOn` as long as a hand still zooms. Answers whether the view has changed. */
  look(view: View, isGoingOn = false): boolean {
    const before = this.board.view;
    const hasMoved = !sameView(before, view);
    if (hasMoved || this.#isZooming) this.board.look(view, !isGoingOn);
    if (isGoingOn !== this.#isZooming) {
      this.#isZooming = isGoingOn;
      this.#notify(NotificationDomain.Zoom, ZoomNotification.DidChangeIsZooming);
    }
    if (before.zoom !== view.zoom) {
      this.#notify(NotificationDomain.Zoom, ZoomNotification.DidChangeInterfaceZoom);
      this.#tellDrawingThickness();
    }
    if (hasMoved) this.#changed();
    return hasMoved;
  }

  /** Whatever lies under the canvas shows, unless the settings want the slide's own colour there. */
  showBackground(color: EngineColor): void {
    this.board.setBackground(this.settings.get('useTransparentBackground') ? undefined : colorToHex(color));
  }

  destroy(): void {
    this.strokes.endAll();
    this.board.destroy();
  }

  #toolSettingChanged(name: string): void {
    this.#notify(NotificationDomain.ToolsConfiguration, ToolsConfigurationNotification.DidChange);
    if (name === 'drawToolSplitMode') {
      this.#notify(NotificationDomain.Editor, EditorNotification.DidChangeIsSplitScreenDrawActive);
    }
    this.#tellDrawingThickness();
    this.#changed();
  }

  #tellDrawingThickness(): void {
    const thickness = this.interfaceDrawingThickness;
    if (isSame(thickness, this.#drawingThickness)) return;
    this.#drawingThickness = thickness;
    this.#notify(NotificationDomain.Zoom, ZoomNotification.DidChangeInterfaceDrawingThickness);
  }
}

const modes: Readonly<Record<WhiteboardTool, EditorMode>> = {
  [WhiteboardTool.None]: EditorMode.None,
  [WhiteboardTool.Hand]: EditorMode.Select,
  [WhiteboardTool.Zoom]: EditorMode.None,
  [WhiteboardTool.Camera]: EditorMode.Camera,
  [WhiteboardTool.Pen]: EditorMode.Draw,
  [WhiteboardTool.Pencil]: EditorMode.Draw,
  [WhiteboardTool.Highlighter]: EditorMode.Draw,
  [WhiteboardTool.LocalEraser]: EditorMode.Erase,
  [WhiteboardTool.GlobalEraser]: EditorMode.Erase,
  [WhiteboardTool.AddShape]: EditorMode.AddShape,
  [WhiteboardTool.AddText]: EditorMode.AddText,
  [WhiteboardTool.Pointer]: EditorMode.Point,
  [WhiteboardTool.CutOut]: EditorMode.CutOut,
  [WhiteboardTool.FloodFill]: EditorMode.Fill,
};

const lineTypes: Readonly<Partial<Record<WhiteboardTool, LineType>>> = {
  [WhiteboardTool.Pen]: LineType.Pen,
  [WhiteboardTool.Pencil]: LineType.Pencil,
  [WhiteboardTool.Highlighter]: LineType.Highlighter,
  [WhiteboardTool.LocalEraser]: LineType.Eraser,
  [WhiteboardTool.GlobalEraser]: LineType.Eraser,
};
