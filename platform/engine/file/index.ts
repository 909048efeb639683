/** Saves boards as files, and opens them. */
export { md5Of } from './md5-of.ts';
export { filesNamedBy } from './named-files.ts';
export { ProjectFileError, readProjectFile, type SavedBoard, writeProjectFile } from './project-file.ts';
export { withSteps } from './with-steps.ts';
