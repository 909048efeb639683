import { WhiteboardTool } from '#platform/engine';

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
