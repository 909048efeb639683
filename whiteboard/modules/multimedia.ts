import type { ProjectContext } from '../project-context.ts';
import { initialStateOf, moduleOf } from './domain-module.ts';
import type { StateOf } from './fields.ts';

const fields = {};

export type MultimediaState = StateOf<typeof fields>;
export const defaultMultimediaState: Readonly<MultimediaState> = initialStateOf(fields);

const MultimediaFields = moduleOf<ProjectContext, typeof fields>(fields, {});

/** The players of the board’s sounds and films. */
export class MultimediaModule extends MultimediaFields {}
