import { type Change, isChange, type RecordedEvent } from '../records/index.ts';

/** What has a place of its own on the board, and none in what happens on a slide. */
const others = ['project', 'recording', 'file'];

/**
 * Leaves out what is about nothing. Once a stretch is gone in which an object came, its later changes have none to be
 * about: they stay in the recording, and are back with their object when the cut is taken back.
 */
export function withoutStrays<Event extends Pick<RecordedEvent, 'changes' | 'player'>>(
  events: readonly Event[],
  slide: string,
): Event[] {
  const kinds = new Map([[slide, 'slide']]);
  return events.flatMap((event) => {
    const changes = event.changes.filter((change) => {
      const id = change.type === 'put' ? change.record?.id : change.id;
      const kind = kinds.get(id);
      if (!passes(change, kind) || (change.type === 'remove' && id === slide)) return false;
      if (change.type === 'put') kinds.set(id, change.record.kind);
      return true;
    });
    if (changes.length === event.changes.length) return event;
    return changes.length > 0 || event.player ? { ...event, changes } : [];
  });
}

const passed = new WeakMap<Change, string>();

/** Recordings come from files and from other people too. Each change is looked at once. */
function passes(change: Change, known: string | undefined): boolean {
  const kind = known ?? (change.type === 'put' ? change.record?.kind : undefined);
  if (kind === undefined || others.includes(kind)) return false;
  if (passed.get(change) === kind) return true;
  if (!isChange(change, () => known)) return false;
  passed.set(change, kind);
  return true;
}
