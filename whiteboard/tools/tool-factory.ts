import type { GestureManager } from '#gestures';
import { type CreateTool, EngineToolType } from '#platform/engine';
import { EngineClassExtension } from '../engine-class-extension.ts';
import type { WhiteboardSDK } from '../whiteboard-sdk.ts';
import { DrawTool, EraserTool } from './stroke-tool.ts';
import type { ToolExtension } from './tool-extension.ts';

export type ToolHalf = new (sdk: WhiteboardSDK, gestureManager: GestureManager) => ToolExtension;

/** The script's half of each of the engine's tools. Pages can add others. */
export const toolHalves: readonly (readonly [EngineToolType, ToolHalf])[] = [
  [EngineToolType.Draw, DrawTool],
  [EngineToolType.Eraser, EraserTool],
];

/**
 * The engine calls this function when it needs a tool. The two arguments are for the tool's engine class, and are
 * released after the call.
 */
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
