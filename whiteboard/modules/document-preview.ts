import type { ProjectContext } from '../project-context.ts';
import { initialStateOf, moduleOf } from './domain-module.ts';
import type { StateOf } from './fields.ts';

const fields = {};

export type DocumentPreviewState = StateOf<typeof fields>;
export const defaultDocumentPreviewState: Readonly<DocumentPreviewState> = initialStateOf(fields);

const DocumentPreviewFields = moduleOf<ProjectContext, typeof fields>(fields, {});

/** The pages of a document, for whoever chooses some of them. */
export class DocumentPreviewModule extends DocumentPreviewFields {}
