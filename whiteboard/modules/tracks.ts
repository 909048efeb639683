import type { ProjectContext } from '../project-context.ts';
import { initialStateOf, moduleOf } from './domain-module.ts';
import type { StateOf } from './fields.ts';

const fields = {};

export type TracksState = StateOf<typeof fields>;
export const defaultTracksState: Readonly<TracksState> = initialStateOf(fields);

const TracksFields = moduleOf<ProjectContext, typeof fields>(fields, {});

/** The stretches of a recording, and what can be done with them. */
export class TracksModule extends TracksFields {}
