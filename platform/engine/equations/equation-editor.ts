import { Handle } from '../door/handle.ts';

/** Types into the equation that is worked on. */
export class EquationEditor extends Handle {}
