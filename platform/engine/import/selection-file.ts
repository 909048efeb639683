import type { Point } from '#common';
import type { Project } from '../project.ts';

/** Ends the names of files that hold a selection on its way through the clipboard. No project file ends so. */
export const selectionExtension = 'zselection';

/** What is selected, with the files that it shows. */
export async function writeSelection(_project: Project): Promise<Uint8Array<ArrayBuffer>> {
  throw new Error('Selections can’t be written yet');
}

/** Puts such objects on the slide in view, and selects them. Rejects with an `ImportError` when they can't be read. */
export async function putSelection(_project: Project, _file: Uint8Array, _at?: Point): Promise<void> {
  throw new Error('Selections can’t be read yet');
}
