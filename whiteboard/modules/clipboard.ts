import type { ProjectContext } from '../project-context.ts';
import { initialStateOf, moduleOf } from './domain-module.ts';
import type { StateOf } from './fields.ts';

const fields = {};

export type ClipboardState = StateOf<typeof fields>;
export const defaultClipboardState: Readonly<ClipboardState> = initialStateOf(fields);

const ClipboardFields = moduleOf<ProjectContext, typeof fields>(fields, {});

/** Brings what is selected into the system’s clipboard, and what lies there onto the board. */
export class ClipboardModule extends ClipboardFields {}
