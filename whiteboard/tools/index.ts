/** The tools that only whiteboards have. A page that just draws needn't load them. */
import { EngineToolType } from '#platform/engine';
import { toolClasses } from '#platform/engine/tools';
import type { WhiteboardSDK } from '../whiteboard-sdk.ts';
import { AddObjectTool } from './add-object-tool.ts';
import { CameraTool } from './camera-tool.ts';
import { CutOutTool } from './cut-out-tool.ts';
import { FloodFillTool } from './flood-fill-tool.ts';
import { PointerTool } from './pointer-tool.ts';
import { ResizeTool } from './resize-tool.ts';
import { RotateTool } from './rotate-tool.ts';
import { SelectTool } from './select-tool.ts';
import type { ToolHalf } from './tool-factory.ts';
import { ZoomTool } from './zoom-tool.ts';

const halves: readonly (readonly [EngineToolType, ToolHalf])[] = [
  [EngineToolType.AddObject, AddObjectTool],
  [EngineToolType.Camera, CameraTool],
  [EngineToolType.CutOut, CutOutTool],
  [EngineToolType.FloodFill, FloodFillTool],
  [EngineToolType.Pointer, PointerTool],
  [EngineToolType.Resize, ResizeTool],
  [EngineToolType.Rotate, RotateTool],
  [EngineToolType.Select, SelectTool],
  [EngineToolType.Zoom, ZoomTool],
];

/** Gives the boards of an initialized facade every tool. */
export function addTools(sdk: WhiteboardSDK): void {
  const engine = sdk.internal.wasmInstance;
  if (!engine) throw new Error('Cannot add tools before loading SDK. Call initialize() first');
  engine.addTools(toolClasses);
  for (const [type, Half] of halves) sdk.toolHalves.set(type, Half);
}
