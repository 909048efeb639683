/** Equations on boards. Loaded only by pages whose boards have any. */
import type { CreateDomains } from '../api/domains.ts';
import { EquationEditorTool } from '../api/equation-editor-tool.ts';
import { EquationEditor } from './equation-editor.ts';

export { equation as equationKind } from '../kinds/equation.ts';
export { equationOf, typesetOf } from './typeset-cache.ts';

export const equationDomains: CreateDomains = {
  equationEditor: (project) => {
    project.equations = new EquationEditor(project);
    return project.equations;
  },
};

export const equationTools = { ZTEquationEditorTool: EquationEditorTool };
