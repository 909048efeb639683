/** Equations on boards. Pages that don't need them don't load this module. */
import { EngineToolType } from '#platform/engine';
import { equationDomains, equationKind, equationTools } from '#platform/engine/equations';
import type { WhiteboardSDK } from '../whiteboard-sdk.ts';
import { EquationEditorTool } from './equation-editor-tool.ts';

export { equationInputClass } from './equation-input.ts';

/** Adds equations to an initialized facade. A project that is already open doesn't get them. */
export function addEquations(sdk: WhiteboardSDK): void {
  const engine = sdk.internal.wasmInstance;
  if (!engine) throw new Error('Cannot add equations before loading SDK. Call initialize() first');
  engine.kinds.register(equationKind);
  engine.addDomains(equationDomains);
  engine.addTools(equationTools);
  sdk.toolHalves.set(EngineToolType.EquationEditor, EquationEditorTool);
}
