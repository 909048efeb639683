/** The engine's halves of the tools that only whiteboards have: a page that just draws doesn't load them. */
import { AddObjectTool } from '../door/add-object-tool.ts';
import { CameraTool } from '../door/camera-tool.ts';
import { CutOutTool } from '../door/cut-out-tool.ts';
import { FloodFillTool } from '../door/flood-fill-tool.ts';
import { ResizeTool, RotateTool } from '../door/frame-tools.ts';
import { PointerTool } from '../door/pointer-tool.ts';
import { SelectTool } from '../door/select-tool.ts';
import { ZoomTool } from '../door/zoom-tool.ts';

/** By the names under which the scripts' halves ask for them. */
export const toolClasses = {
  ZTAddObjectTool: AddObjectTool,
  ZTCameraTool: CameraTool,
  ZTCutOutTool: CutOutTool,
  ZTFloodFillTool: FloodFillTool,
  ZTPointerTool: PointerTool,
  ZTResizeTool: ResizeTool,
  ZTRotateTool: RotateTool,
  ZTSelectTool: SelectTool,
  ZTZoomTool: ZoomTool,
};
