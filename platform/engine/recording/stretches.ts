import type { BoardRecord, Change, ObjectRecord } from '../records/index.ts';
import { TrackChangeType } from '../vocabulary.ts';
import type { EventSource, Timeline } from './timeline.ts';

/** Changes of one object without a longer pause. A group counts as one object: a word, not its strokes. */
export interface Stretch {
  /** Id of the object, or of its outermost group. */
  readonly object: string;
  readonly type: TrackChangeType;
  readonly frame: number;
  readonly duration: number;
  readonly parts: readonly StretchPart[];
  /** One of the changed objects, as it was when it was added. */
  readonly record: BoardRecord;
}

/** One event's part in a stretch. */
export interface StretchPart {
  readonly frame: number;
  readonly recorded: EventSource;
  /** The changed objects of this stretch; the event may have changed others too. */
  readonly ids: ReadonlySet<string>;
}

/** After a longer pause a new stretch begins (seconds). */
const maxRest = 1;

export function stretchesOf({ events, framesPerSecond, framesCount }: Timeline): Stretch[] {
  const { records, topOf } = readObjects(events.flatMap(({ changes }) => changes));
  const stretches = new Stretches(records, maxRest * framesPerSecond);
  for (const { frame, duration, changes, player, recorded } of events) {
    if (!recorded || recorded.event.isGiven) continue;
    for (const [object, { type, ids }] of byObject(changes, records, topOf)) {
      stretches.add(object, type, { frame, recorded, ids }, frame + duration);
    }
    if (player && records.has(player.id)) {
      stretches.play(topOf(player.id), player.isPlaying, { frame, recorded, ids: new Set([player.id]) });
    }
  }
  return stretches.until(framesCount);
}

type OpenStretch = Omit<Stretch, 'duration' | 'parts'> & { parts: StretchPart[]; end: number };

/** Builds stretches from events, joining those that follow one another closely. */
class Stretches {
  readonly #records: ReadonlyMap<string, BoardRecord>;
  readonly #maxRest: number;
  readonly #all: OpenStretch[] = [];
  readonly #last = new Map<string, OpenStretch>();
  /** Stretches of the objects that are playing now. */
  readonly #playing = new Map<string, OpenStretch>();

  constructor(records: ReadonlyMap<string, BoardRecord>, rest: number) {
    this.#records = records;
    this.#maxRest = rest;
  }

  add(object: string, type: TrackChangeType, part: StretchPart, end: number): void {
    const last = this.#last.get(object);
    const isSplit = part.recorded.stretches?.[object]?.isSplit;
    if (last && !isSplit && part.frame - last.end <= this.#maxRest && goesOn(last.type, type)) {
      last.parts.push(part);
      last.end = Math.max(last.end, end);
    } else this.#last.set(object, this.#begin(object, type, part, end));
  }

  play(object: string, isPlaying: boolean, part: StretchPart): void {
    const open = this.#playing.get(object);
    if (open) {
      open.parts.push(part);
      open.end = part.frame;
    }
    if (!isPlaying) this.#playing.delete(object);
    else if (!open) this.#playing.set(object, this.#begin(object, TrackChangeType.Play, part, part.frame));
  }

  until(framesCount: number): Stretch[] {
    for (const open of this.#playing.values()) open.end = framesCount;
    return this.#all.map(({ end, ...stretch }) => ({ ...stretch, duration: end - stretch.frame }));
  }

  #begin(object: string, type: TrackChangeType, part: StretchPart, end: number): OpenStretch {
    const record = this.#records.get([...part.ids][0]!)!;
    const stretch = { object, type, frame: part.frame, end, parts: [part], record };
    this.#all.push(stretch);
    return stretch;
  }
}

/** Every object as it was added, and a function for its outermost group. */
function readObjects(changes: readonly Change[]) {
  const records = new Map<string, BoardRecord>();
  const groups = new Map<string, string | undefined>();
  for (const change of changes) {
    if (change.type === 'put') {
      records.set(change.record.id, change.record);
      groups.set(change.record.id, (change.record as ObjectRecord).group);
    } else if (change.type === 'set' && change.field === 'group') {
      groups.set(change.id, change.value as string | undefined);
    }
  }
  const topOf = (id: string) => {
    let top = id;
    // Groups may form a cycle, if two users put two groups into each other at the same time.
    for (let depth = 0; depth < 16; depth++) {
      const next = groups.get(top);
      if (next === undefined || !groups.has(next)) break;
      top = next;
    }
    return top;
  };
  return { records, topOf };
}

/** A new object is often moved, resized or filled with text right away: that counts as adding it. */
function goesOn(type: TrackChangeType, next: TrackChangeType): boolean {
  return (
    type === next ||
    (type === TrackChangeType.Add && (next === TrackChangeType.Move || next === TrackChangeType.Change))
  );
}

function byObject(
  changes: readonly Change[],
  records: ReadonlyMap<string, BoardRecord>,
  topOf: (id: string) => string,
) {
  const objects = new Map<string, { type: TrackChangeType; ids: Set<string> }>();
  for (const change of changes) {
    const type = typeOf(change);
    const id = change.type === 'put' ? change.record.id : change.id;
    // Skip the slide itself, and groups, which are only as visible as their members.
    if (type === undefined || !records.has(id) || records.get(id)!.kind === 'group') continue;
    const known = objects.get(topOf(id));
    if (!known) objects.set(topOf(id), { type, ids: new Set([id]) });
    else {
      known.ids.add(id);
      known.type = importance.indexOf(type) < importance.indexOf(known.type) ? type : known.type;
    }
  }
  return objects;
}

/** If a step did several things to one object, the first of these types in the list counts. */
const importance: readonly TrackChangeType[] = [
  TrackChangeType.Draw,
  TrackChangeType.Add,
  TrackChangeType.Remove,
  TrackChangeType.Erase,
  TrackChangeType.Move,
  TrackChangeType.Change,
];

/** Undefined for changes that aren't visible, such as joining a group. */
function typeOf(change: Change): TrackChangeType | undefined {
  if (change.type === 'put') {
    return change.record.kind === 'stroke' || change.record.kind === 'fill'
      ? TrackChangeType.Draw
      : TrackChangeType.Add;
  }
  if (change.type === 'remove') return TrackChangeType.Remove;
  if (change.type === 'entry') return TrackChangeType.Erase;
  if (change.type !== 'set' || change.field === 'group') return;
  return ['transform', 'width', 'height'].includes(change.field) ? TrackChangeType.Move : TrackChangeType.Change;
}
