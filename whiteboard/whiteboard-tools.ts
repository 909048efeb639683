import { KeyName } from '#gestures';
import { WhiteboardTool } from '#platform/engine';
import type { HotkeyAction } from './hotkeys.ts';
import type { CursorType } from './modules/cursor.ts';
import type { VisibilityState } from './modules/visibility-rules.ts';

/** What the whiteboard needs to know about a tool. Pages decide themselves how to show it. */
export type WhiteboardToolRow = {
  /** The part of the user interface that must be visible for the tool. True: always usable. False: never. */
  flag: keyof VisibilityState | boolean;
  /** The cursor over the board while the tool doesn't ask for another one. */
  cursor: CursorType;
} & ToolHotkey;

/** The first key is the letter that pages show. */
type ToolHotkey =
  | { action: HotkeyAction; keys: readonly [letter: string, ...others: string[]] }
  | { action: undefined; keys: readonly [] };

const withoutHotkey = { action: undefined, keys: [] } as const;

/** Every tool, with what hotkeys, visibility and cursor need. */
export const whiteboardTools: Readonly<Record<WhiteboardTool, WhiteboardToolRow>> = {
  [WhiteboardTool.None]: { flag: false, ...withoutHotkey, cursor: 'default' },
  [WhiteboardTool.Hand]: {
    flag: true,
    action: 'selectHandTool',
    keys: [KeyName.KeyV, KeyName.Key1],
    cursor: 'default',
  },
  [WhiteboardTool.Zoom]: { flag: 'showZoomTool', action: 'selectZoomTool', keys: [KeyName.KeyZ], cursor: 'move' },
  // The camera hides the recording menu, so the next check of the current tool always selects another one.
  [WhiteboardTool.Camera]: { flag: 'showRecordingMenu', ...withoutHotkey, cursor: 'move' },
  [WhiteboardTool.Pen]: {
    flag: 'showPenTool',
    action: 'selectDrawTool',
    keys: [KeyName.KeyD, KeyName.Key2],
    cursor: 'pen',
  },
  [WhiteboardTool.Pencil]: {
    flag: 'showPencilTool',
    action: 'selectPencilTool',
    keys: [KeyName.KeyN],
    cursor: 'pencil',
  },
  [WhiteboardTool.Highlighter]: {
    flag: 'showHighlighterTool',
    action: 'selectHighlighterTool',
    keys: [KeyName.KeyH, KeyName.Key3],
    cursor: 'highlighter',
  },
  [WhiteboardTool.LocalEraser]: { flag: 'showEraserTool', ...withoutHotkey, cursor: 'eraser' },
  [WhiteboardTool.GlobalEraser]: {
    flag: 'showEraserTool',
    action: 'selectEraserTool',
    keys: [KeyName.KeyE, KeyName.Key4],
    cursor: 'eraser',
  },
  [WhiteboardTool.AddShape]: {
    flag: 'showShapeTool',
    action: 'selectShapeTool',
    keys: [KeyName.KeyS, KeyName.Key6],
    cursor: 'default',
  },
  [WhiteboardTool.AddText]: {
    flag: 'showTextTool',
    action: 'selectTextTool',
    keys: [KeyName.KeyT, KeyName.Key7],
    cursor: 'default',
  },
  [WhiteboardTool.Pointer]: {
    flag: 'showPointerTool',
    action: 'selectPointerTool',
    keys: [KeyName.KeyP, KeyName.Key9],
    cursor: 'default',
  },
  [WhiteboardTool.CutOut]: {
    flag: 'showCutoutTool',
    action: 'selectCutoutTool',
    keys: [KeyName.KeyC, KeyName.Key8],
    cursor: 'crosshair',
  },
  [WhiteboardTool.FloodFill]: {
    flag: 'showFillTool',
    action: 'selectFillTool',
    keys: [KeyName.KeyG, KeyName.Key5],
    cursor: 'fill',
  },
};

export function isToolVisible(tool: WhiteboardTool, visibility: Readonly<VisibilityState>): boolean {
  const { flag } = whiteboardTools[tool];
  return typeof flag === 'boolean' ? flag : visibility[flag];
}
