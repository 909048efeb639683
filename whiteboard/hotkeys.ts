import { KeyName } from '#gestures';
import { WhiteboardTool } from '#platform/engine';
import type { VisibilityState } from './modules/visibility-rules.ts';

/** What a hotkey asks for. */
export const HotkeyAction = {
  ToolsAddMedia: 'selectAddMediaTool',
  ToolsSelectHand: 'selectHandTool',
  ToolsSelectDraw: 'selectDrawTool',
  ToolsSelectHighlighter: 'selectHighlighterTool',
  ToolsSelectPencil: 'selectPencilTool',
  ToolsSelectMath: 'selectMathTool',
  ToolsSelectEraser: 'selectEraserTool',
  ToolsSelectFill: 'selectFillTool',
  ToolsSelectShapes: 'selectShapeTool',
  ToolsSelectText: 'selectTextTool',
  ToolsSelectCutout: 'selectCutoutTool',
  ToolsSelectLaserPointer: 'selectPointerTool',
  ToolsSelectZoomTool: 'selectZoomTool',
  ToolsExitSplitScreen: 'exitSplitScreen',
  EditorUndo: 'undo',
  EditorRedo: 'redo',
  SlidesNewSlide: 'newSlide',
  SlidesNextSlide: 'nextSlide',
  SlidesPreviousSlide: 'previousSlide',
  SlidesJumpToFirstSlide: 'jumpToFirstSlide',
  SlidesJumpToLastSlide: 'jumpToLastSlide',
} as const;
export type HotkeyAction = (typeof HotkeyAction)[keyof typeof HotkeyAction];

/** The tool that each hotkey takes up. */
export const hotkeyTools: Readonly<Record<string, WhiteboardTool>> = {
  [HotkeyAction.ToolsAddMedia]: WhiteboardTool.None,
  [HotkeyAction.ToolsSelectHand]: WhiteboardTool.Hand,
  [HotkeyAction.ToolsSelectDraw]: WhiteboardTool.Pen,
  [HotkeyAction.ToolsSelectHighlighter]: WhiteboardTool.Highlighter,
  [HotkeyAction.ToolsSelectPencil]: WhiteboardTool.Pencil,
  [HotkeyAction.ToolsSelectMath]: WhiteboardTool.None,
  [HotkeyAction.ToolsSelectEraser]: WhiteboardTool.GlobalEraser,
  [HotkeyAction.ToolsSelectFill]: WhiteboardTool.FloodFill,
  [HotkeyAction.ToolsSelectShapes]: WhiteboardTool.AddShape,
  [HotkeyAction.ToolsSelectText]: WhiteboardTool.AddText,
  [HotkeyAction.ToolsSelectCutout]: WhiteboardTool.CutOut,
  [HotkeyAction.ToolsSelectLaserPointer]: WhiteboardTool.Pointer,
  [HotkeyAction.ToolsSelectZoomTool]: WhiteboardTool.Zoom,
};

/** The keys that take up each tool, and what must be on view for it. */
const toolKeys: readonly (readonly [keys: readonly string[], action: HotkeyAction, flag?: keyof VisibilityState])[] = [
  [[KeyName.KeyA, KeyName.Section, KeyName.Backtick], HotkeyAction.ToolsAddMedia, 'showInsertTool'],
  [[KeyName.KeyV, KeyName.Key1], HotkeyAction.ToolsSelectHand],
  [[KeyName.KeyD, KeyName.Key2], HotkeyAction.ToolsSelectDraw, 'showPenTool'],
  [[KeyName.KeyH, KeyName.Key3], HotkeyAction.ToolsSelectHighlighter, 'showHighlighterTool'],
  [[KeyName.KeyN], HotkeyAction.ToolsSelectPencil, 'showPencilTool'],
  [[KeyName.KeyM], HotkeyAction.ToolsSelectMath, 'showMathTools'],
  [[KeyName.KeyE, KeyName.Key4], HotkeyAction.ToolsSelectEraser, 'showEraserTool'],
  [[KeyName.KeyG, KeyName.Key5], HotkeyAction.ToolsSelectFill, 'showFillTool'],
  [[KeyName.KeyS, KeyName.Key6], HotkeyAction.ToolsSelectShapes, 'showShapeTool'],
  [[KeyName.KeyT, KeyName.Key7], HotkeyAction.ToolsSelectText, 'showTextTool'],
  [[KeyName.KeyC, KeyName.Key8], HotkeyAction.ToolsSelectCutout, 'showCutoutTool'],
  [[KeyName.KeyP, KeyName.Key9], HotkeyAction.ToolsSelectLaserPointer, 'showPointerTool'],
  [[KeyName.KeyZ], HotkeyAction.ToolsSelectZoomTool, 'showZoomTool'],
];

export interface KeyPress {
  normalizedKey: string;
  ctrlKey: boolean;
  metaKey: boolean;
  altKey: boolean;
  shiftKey: boolean;
}

/** What can be done at the moment of a key press. */
export interface HotkeySituation {
  canUndo: boolean;
  canRedo: boolean;
  canAdd: boolean;
  canChangeToNext: boolean;
  canChangeToPrevious: boolean;
  visibility: Readonly<VisibilityState>;
}

export function isHistoryChord({ normalizedKey: key, ctrlKey, metaKey }: KeyPress): boolean {
  return (key === KeyName.KeyZ && (ctrlKey || metaKey)) || (key === KeyName.KeyY && ctrlKey);
}

export function historyHotkey(press: KeyPress, { canUndo, canRedo }: HotkeySituation): HotkeyAction | undefined {
  if (!isHistoryChord(press)) return undefined;
  if (press.normalizedKey === KeyName.KeyZ && !press.shiftKey) return canUndo ? HotkeyAction.EditorUndo : undefined;
  return canRedo ? HotkeyAction.EditorRedo : undefined;
}

export function slidesHotkey(press: KeyPress, situation: HotkeySituation): HotkeyAction | undefined {
  const { normalizedKey, ctrlKey, metaKey, shiftKey } = press;
  if (!(ctrlKey || metaKey) || !situation.visibility.showSlidesMenu) return undefined;
  if (normalizedKey === KeyName.KeyM && situation.canAdd) return HotkeyAction.SlidesNewSlide;
  if (normalizedKey === KeyName.ArrowRight && situation.canChangeToNext) {
    return shiftKey ? HotkeyAction.SlidesJumpToLastSlide : HotkeyAction.SlidesNextSlide;
  }
  if (normalizedKey === KeyName.ArrowLeft && situation.canChangeToPrevious) {
    return shiftKey ? HotkeyAction.SlidesJumpToFirstSlide : HotkeyAction.SlidesPreviousSlide;
  }
  return undefined;
}

export function toolHotkey(press: KeyPress, { visibility }: HotkeySituation): HotkeyAction | undefined {
  if (press.ctrlKey || press.metaKey || press.altKey || press.shiftKey) return undefined;
  const row = toolKeys.find(([keys]) => keys.includes(press.normalizedKey));
  return row && (row[2] === undefined || visibility[row[2]]) ? row[1] : undefined;
}
