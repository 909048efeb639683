/**
 * Objects on boards besides drawings and text, and the tools for them. Pages that don't need them don't load this
 * module.
 */
import { EngineToolType } from '#platform/engine';
import { objectActions, objectImporters, objectKinds, toolClasses } from '#platform/engine/objects';
import { AddObjectTool } from '../tools/add-object-tool.ts';
import { CameraTool } from '../tools/camera-tool.ts';
import { CutOutTool } from '../tools/cut-out-tool.ts';
import { DrawingInstrumentsTool } from '../tools/drawing-instruments-tool.ts';
import { FloodFillTool } from '../tools/flood-fill-tool.ts';
import { PointerTool } from '../tools/pointer-tool.ts';
import { ResizeTool } from '../tools/resize-tool.ts';
import { RotateTool } from '../tools/rotate-tool.ts';
import { SelectTool } from '../tools/select-tool.ts';
import type { ToolHalf } from '../tools/tool-factory.ts';
import { ZoomTool } from '../tools/zoom-tool.ts';
import type { WhiteboardSDK } from '../whiteboard-sdk.ts';

/** Tools that every board has, or that text and equations add. */
type OtherTool = (typeof EngineToolType)['Draw' | 'Eraser' | 'Text' | 'EquationEditor'];

/** The script's half of each tool. The engine's half is in `toolClasses`. */
const halves: Readonly<Record<Exclude<EngineToolType, OtherTool>, ToolHalf>> = {
  [EngineToolType.AddObject]: AddObjectTool,
  [EngineToolType.Camera]: CameraTool,
  [EngineToolType.CutOut]: CutOutTool,
  [EngineToolType.DrawingInstruments]: DrawingInstrumentsTool,
  [EngineToolType.FloodFill]: FloodFillTool,
  [EngineToolType.Pointer]: PointerTool,
  [EngineToolType.Resize]: ResizeTool,
  [EngineToolType.Rotate]: RotateTool,
  [EngineToolType.Select]: SelectTool,
  [EngineToolType.Zoom]: ZoomTool,
};

/** Adds objects to an initialized facade. A project that is already open doesn't get them. */
export function addObjects(sdk: WhiteboardSDK): void {
  const engine = sdk.internal.wasmInstance;
  if (!engine) throw new Error('Cannot add objects before loading SDK. Call initialize() first');
  engine.kinds.register(...objectKinds(sdk.settings));
  engine.importers.register(...objectImporters);
  engine.addActions(objectActions);
  engine.addTools(toolClasses);
  for (const [type, Half] of Object.entries(halves)) sdk.toolHalves.set(Number(type) as EngineToolType, Half);
}
