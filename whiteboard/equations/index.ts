/** Equations on boards: a page whose boards have none doesn't load it. */
import { EngineToolType } from '#platform/engine';
import { equationDomains, equationKind, equationTools } from '#platform/engine/equations';
import type { WhiteboardSDK } from '../whiteboard-sdk.ts';
import { EquationEditorTool } from './equation-editor-tool.ts';

export { equationInputClass } from './equation-input.ts';

/** Lets the boards of an initialized facade have equations. A project that is open already goes on without. */
export function addEquations(sdk: WhiteboardSDK): void {
  const engine = sdk.internal.wasmInstance;
  if (!engine) throw new Error('Cannot add equations before loading SDK. Call initialize() first');
  engine.kinds.register(equationKind);
  engine.addDomains(equationDomains);
  engine.addTools(equationTools);
  sdk.toolHalves.set(EngineToolType.EquationEditor, EquationEditorTool);
}
