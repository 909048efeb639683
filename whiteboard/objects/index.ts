/** Objects on boards besides drawings: what a page whose boards have none needn't load. */
import { EngineToolType } from '#platform/engine';
import { objectTools } from '#platform/engine/objects';
import type { WhiteboardSDK } from '../whiteboard-sdk.ts';
import { ResizeTool, RotateTool } from './frame-tools.ts';
import { SelectTool } from './select-tool.ts';

/** Lets the boards of an initialized facade have objects that are selected and moved. */
export function addObjects(sdk: WhiteboardSDK): void {
  const engine = sdk.internal.wasmInstance;
  if (!engine) throw new Error('Cannot add objects before loading SDK. Call initialize() first');
  engine.addTools(objectTools);
  sdk.toolHalves.set(EngineToolType.Select, SelectTool);
  sdk.toolHalves.set(EngineToolType.Resize, ResizeTool);
  sdk.toolHalves.set(EngineToolType.Rotate, RotateTool);
}
