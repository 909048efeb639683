/** Objects that are selected, moved and put on a board: what a page whose boards have only drawings needn't load. */
import { ResizeTool, RotateTool } from '../door/frame-tools.ts';
import { SelectTool } from '../door/select-tool.ts';

export { HoverKind, SelectGestureKind } from '../door/select-tool.ts';

export const objectTools = { ZTSelectTool: SelectTool, ZTResizeTool: ResizeTool, ZTRotateTool: RotateTool };
