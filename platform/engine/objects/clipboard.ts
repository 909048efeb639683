import { withGroups } from '../arrange.ts';
import type { Project } from '../project.ts';
import type { ObjectRecord } from '../records/index.ts';
import { copies } from '../slides.ts';
import { identity, move, multiply, rounded } from '../transform.ts';

/** What was copied last, on any board of this page. */
let copied: readonly ObjectRecord[] = [];
let pastes = 0;

/** So far beside the original, and beside the paste before, each paste lies (units of the slide). */
const step = 24;

export function copySelection(project: Project): void {
  copied = withGroups(project, project.selection.items);
  pastes = 0;
}

export function canPaste(): boolean {
  return copied.length > 0;
}

/** Puts copies on the slide in view, and selects them. */
export function paste(project: Project): void {
  const { slides, document, selection } = project;
  pastes += 1;
  const records = copies(copied, slides.currentId).map((record, at) => {
    const order = document.topOrder + 1 + at;
    if (record.kind === 'group') return { ...record, order };
    const transform = rounded(multiply(move(pastes * step, pastes * step), record.transform ?? identity));
    return { ...record, order, transform };
  });
  project.run(records.map((record) => ({ type: 'put', record })));
  selection.select(records.map(({ id }) => id));
}
