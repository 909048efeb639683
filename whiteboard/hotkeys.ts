/*
 * Maps key presses to names of actions, which the caller has to perform. toKeyPress reduces a
 * keyboard event to a key name and four modifiers; historyHotkey, slidesHotkey and toolHotkey then
 * look at the press and at what is possible now. A press fits at most one of the three, since
 * tools accept no modifiers and the other two need Ctrl or Cmd with different keys. Undefined
 * means that there is nothing to do.
 */
import { type KeyboardGestureEvent, KeyName, normalizedKey } from '#gestures';
import { WhiteboardTool } from '#platform/engine';
import type { VisibilityState } from './modules/visibility-rules.ts';
import { shortcutKey } from './text/text-keys.ts';
import { isToolVisible, whiteboardTools } from './whiteboard-tools.ts';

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

/** Hotkeys for what is no tool. The host opens it; the whiteboard itself only deselects the current tool. */
const menuKeys: readonly { keys: readonly string[]; action: HotkeyAction; flag: keyof VisibilityState }[] = [
  {
    keys: [KeyName.KeyA, KeyName.Section, KeyName.Backtick],
    action: HotkeyAction.ToolsAddMedia,
    flag: 'showInsertTool',
  },
  { keys: [KeyName.KeyM], action: HotkeyAction.ToolsSelectMath, flag: 'showMathTools' },
];

/** The tool that each hotkey selects. */
export const hotkeyTools: Readonly<Record<string, WhiteboardTool>> = Object.fromEntries([
  ...menuKeys.map(({ action }) => [action, WhiteboardTool.None]),
  ...Object.values(WhiteboardTool).flatMap((tool) => {
    const { action } = whiteboardTools[tool];
    return action ? [[action, tool]] : [];
  }),
]);

export interface KeyPress {
  normalizedKey: string;
  ctrlKey: boolean;
  metaKey: boolean;
  altKey: boolean;
  shiftKey: boolean;
}

/**
 * The press as hotkeys see it: letters and signs as they are typed, but digits by the place of their key, because some
 * keyboards have signs there.
 */
export function toKeyPress(
  event: Pick<KeyboardGestureEvent, 'triggeringKey' | 'triggeringCode' | Exclude<keyof KeyPress, 'normalizedKey'>>,
): KeyPress {
  const { triggeringKey: key, triggeringCode: code, ctrlKey, metaKey, altKey, shiftKey } = event;
  // Names of special keys, such as ArrowLeft, are longer than one character. A digit key is
  // recognized by its code, such as Digit2, whatever sign the layout types there.
  const isByPlace = key.length !== 1 || /^(Digit|Numpad)/.test(code);
  // Upper case makes a typed z and Z the same key; Shift is known from shiftKey.
  const name = isByPlace ? normalizedKey(key, code) : shortcutKey({ key, code }).toUpperCase();
  return { normalizedKey: name, ctrlKey, metaKey, altKey, shiftKey };
}

/** What is possible at the moment of a key press. */
export interface HotkeySituation {
  canUndo: boolean;
  canRedo: boolean;
  canAdd: boolean;
  canChangeToNext: boolean;
  canChangeToPrevious: boolean;
  visibility: Readonly<VisibilityState>;
}

/**
 * Ctrl or Cmd works with Z, but Y needs Ctrl. Shift doesn't matter here; historyHotkey uses it to
 * tell undo from redo.
 */
export function isHistoryChord({ normalizedKey: key, ctrlKey, metaKey }: KeyPress): boolean {
  return (key === KeyName.KeyZ && (ctrlKey || metaKey)) || (key === KeyName.KeyY && ctrlKey);
}

export function historyHotkey(press: KeyPress, { canUndo, canRedo }: HotkeySituation): HotkeyAction | undefined {
  if (!isHistoryChord(press)) return undefined;
  if (press.normalizedKey === KeyName.KeyZ && !press.shiftKey) return canUndo ? HotkeyAction.EditorUndo : undefined;
  // What is left is Z with Shift, or Y with or without it.
  return canRedo ? HotkeyAction.EditorRedo : undefined;
}

export function slidesHotkey(press: KeyPress, situation: HotkeySituation): HotkeyAction | undefined {
  const { normalizedKey, ctrlKey, metaKey, shiftKey } = press;
  // Hiding the slides menu turns off the arrows too, not just the shortcut for a new slide.
  if (!(ctrlKey || metaKey) || !situation.visibility.showSlidesMenu) return undefined;
  if (normalizedKey === KeyName.KeyM && situation.canAdd) return HotkeyAction.SlidesNewSlide;
  if (normalizedKey === KeyName.ArrowRight && situation.canChangeToNext) {
    // The jump depends on the same flag as the single step, so both are off when there is no next
    // slide to go to.
    return shiftKey ? HotkeyAction.SlidesJumpToLastSlide : HotkeyAction.SlidesNextSlide;
  }
  if (normalizedKey === KeyName.ArrowLeft && situation.canChangeToPrevious) {
    return shiftKey ? HotkeyAction.SlidesJumpToFirstSlide : HotkeyAction.SlidesPreviousSlide;
  }
  return undefined;
}

export function toolHotkey(press: KeyPress, { visibility }: HotkeySituation): HotkeyAction | undefined {
  if (press.ctrlKey || press.metaKey || press.altKey || press.shiftKey) return undefined;
  const key = press.normalizedKey;
  const menu = menuKeys.find(({ keys }) => keys.includes(key));
  // A key of a menu is settled here: if its control is hidden, the tools below aren't searched for
  // the same key.
  if (menu) return visibility[menu.flag] ? menu.action : undefined;
  const tool = Object.values(WhiteboardTool).find((tool) => whiteboardTools[tool].keys.some((each) => each === key));
  // The check is against undefined, not for truth, because a tool's value may be falsy, such as 0.
  return tool !== undefined && isToolVisible(tool, visibility) ? whiteboardTools[tool].action : undefined;
}
