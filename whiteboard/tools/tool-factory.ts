import type { GestureManager } from '#gestures';
import { type CreateTool, EngineToolType } from '#platform/engine';
import { EngineClassExtension } from '../engine-class-extension.ts';
import type { WhiteboardSDK } from '../whiteboard-sdk.ts';
import { DrawTool, EraserTool } from './stroke-tool.ts';
import type { ToolExtension } from './tool-extension.ts';

export type ToolHalf = new (sdk: WhiteboardSDK, gestureManager: GestureManager) => ToolExtension;

/** The script half of each of the engine's tools. A page may add others. */
export const toolHalves: readonly (readonly [EngineToolType, ToolHalf])[] = [
  [EngineToolType.Draw, DrawTool],
  [EngineToolType.Eraser, EraserTool],
];

/** What the engine calls when it needs a tool. The two arguments are for the tool's engine class, and lent for the call. */
export function createToolFactory(sdk: WhiteboardSDK, gestureManager: GestureManager): CreateTool {
  return ({ value }, first, second) => {
    const Half = sdk.toolHalves.get(value);
    try {
      return Half && EngineClassExtension.createExtendedInstance(sdk, new Half(sdk, gestureManager), first, second);
    } finally {
      first.delete();
      second.delete();
    }
  };
}
