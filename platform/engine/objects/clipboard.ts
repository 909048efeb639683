import { type CopiedObjects, copyOf, putCopies } from '../editing/copying.ts';
import type { BoardFiles } from '../file/board-files.ts';
import type { Project } from '../project.ts';

/** The last copied objects, from any board of this page. */
let last: { readonly copied: CopiedObjects; readonly contents: BoardFiles } | undefined;

export function copySelection(project: Project): void {
  last = { copied: copyOf(project), contents: project.files };
}

export function canPaste(): boolean {
  return last !== undefined;
}

/** Adds copies to the current slide, and selects them. */
export function paste(project: Project): void {
  if (!last) return;
  const { copied, contents } = last;
  for (const { id } of copied.files) {
    const content = contents.get(id);
    if (content) project.files.put(id, content);
  }
  putCopies(project, copied);
}
