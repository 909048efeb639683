/** Equations on boards: a page whose boards have none doesn't load it. */
import type { CreateDomains } from '../door/domains.ts';
import { EquationEditor } from './equation-editor.ts';

export const equationDomains: CreateDomains = { equationEditor: () => new EquationEditor() };
