import { changed } from '../document/record-values.ts';
import { transformItem } from '../editing/object-drag.ts';
import type { Kinds } from '../kinds/kinds.ts';
import type { Playing } from '../media/players.ts';
import type {
  BoardRecord,
  Change,
  ObjectRecord,
  RecordedEvent,
  SlideRecord,
  StrokeRecord,
  SweptWipe,
  Transform,
} from '../records/index.ts';
import { Item } from '../render/item.ts';
import type { TimedEvent, Timeline } from './timeline.ts';

/** The slide's own record and its objects at one moment, by id. */
export type SlideRecords = ReadonlyMap<string, BoardRecord>;

/** Number of events between two cached states. Any moment is computed from the last cached state before it. */
const eventsBetween = 100;

export interface RecordedSlideOptions {
  /** If false, each moment is computed from the beginning. */
  readonly keepsStates?: boolean;
  /** Samples of a stroke that is on the board as well. */
  samplesOf?(id: string): readonly number[] | undefined;
}

interface Ending {
  readonly event: TimedEvent;
  readonly end: number;
}

/** Computes how a recorded slide looked at any moment. */
export class RecordedSlide {
  readonly #slide: string;
  readonly #timeline: Timeline;
  readonly #kinds: Kinds;
  /** Sorted by when they end, because an object changes for good only at the end of a drag. */
  readonly #events: readonly Ending[];
  readonly #maxDuration: number;
  readonly #players: readonly TimedEvent[];
  readonly #keepsStates: boolean;
  readonly #kept: SlideRecords[];

  constructor(slide: string, timeline: Timeline, kinds: Kinds, { keepsStates, samplesOf }: RecordedSlideOptions = {}) {
    this.#slide = slide;
    this.#timeline = timeline;
    this.#kinds = kinds;
    this.#keepsStates = keepsStates ?? true;
    this.#events = timeline.events
      .map((event) => ({ event: samplesOf ? withSamples(event, samplesOf) : event, end: event.frame + event.duration }))
      .sort((one, other) => one.end - other.end);
    this.#maxDuration = timeline.events.reduce((longest, { duration }) => Math.max(longest, duration), 0);
    this.#players = timeline.events.filter(({ player }) => player);
    const start: SlideRecord = { kind: 'slide', id: slide, order: 0 };
    this.#kept = [new Map([[slide, start]])];
  }

  /** `isWhole` leaves out strokes and drags that aren't finished at this frame. */
  at(frame: number, isWhole = false): SlideRecords {
    const done = this.#countUpTo(frame);
    const records = new Map(this.#stateBefore(Math.floor(done / eventsBetween)));
    for (const { event } of this.#events.slice(done - (done % eventsBetween), done)) applyAll(records, event.changes);
    if (isWhole) return records;
    for (let next = done; next < this.#events.length; next++) {
      const { event, end } = this.#events[next]!;
      if (end > frame + this.#maxDuration) break;
      if (event.frame <= frame) this.#preview(records, event, (frame - event.frame) / event.duration);
    }
    return records;
  }

  /** State of the slide's sounds and videos at a frame. */
  playersAt(frame: number, records: SlideRecords): Playing[] {
    const players = new Map<string, Playing>();
    for (const { frame: since, player } of this.#players) {
      if (since > frame) break;
      if (!player || !records.has(player.id)) continue;
      const gone = player.isPlaying ? (frame - since) / this.#timeline.framesPerSecond : 0;
      players.set(player.id, { ...player, time: player.time + gone });
    }
    return [...players.values()];
  }

  #stateBefore(index: number): SlideRecords {
    for (let last = this.#kept.length; last <= index; last++) {
      const records = new Map(this.#kept[last - 1]);
      const events = this.#events.slice((last - 1) * eventsBetween, last * eventsBetween);
      for (const { event } of events) applyAll(records, event.changes);
      this.#kept.push(records);
    }
    const state = this.#kept[index]!;
    if (!this.#keepsStates) this.#kept.length = 1;
    return state;
  }

  /** Number of events that have ended by a frame. */
  #countUpTo(frame: number): number {
    let from = 0;
    let to = this.#events.length;
    while (from < to) {
      const middle = (from + to) >> 1;
      if (this.#events[middle]!.end <= frame) from = middle + 1;
      else to = middle;
    }
    return from;
  }

  /** Applies the part of an unfinished event that is visible after this fraction of its duration. */
  #preview(records: Map<string, BoardRecord>, { changes, recorded }: TimedEvent, share: number): void {
    const event = recorded?.event;
    if (!event) return;
    const gone = share * (event.duration ?? 0);
    if (event.way) {
      const transform = placeOnWay(event.way, gone);
      applyAll(records, changes);
      const ids = new Set(changes.map(idOf));
      for (const id of ids) {
        const record = records.get(id) as ObjectRecord | undefined;
        const kind = record && record.id !== this.#slide && this.#kinds.of(record);
        if (kind) records.set(id, transformItem(new Item(record, kind), transform, ids.size > 1).record);
      }
      return;
    }
    for (const change of changes) {
      const begun = begunChange(change, event, (1000 * gone) / this.#timeline.framesPerSecond, gone);
      if (begun) apply(records, begun);
    }
  }
}

function applyAll(records: Map<string, BoardRecord>, changes: readonly Change[]): void {
  for (const change of changes) apply(records, change);
}

/** Applies a change. Does nothing if its record is missing. */
function apply(records: Map<string, BoardRecord>, change: Change): void {
  if (change.type === 'put') records.set(change.record.id, change.record);
  if (change.type === 'remove') records.delete(change.id);
  if (change.type !== 'set' && change.type !== 'entry') return;
  const record = records.get(change.id);
  if (record) records.set(change.id, changed(record, change));
}

export function idOf(change: Change): string {
  return change.type === 'put' ? change.record.id : change.id;
}

/**
 * The part of a stroke, or of an erased path, that existed at a time. Undefined for changes that happen at once at the
 * end.
 */
function begunChange(
  change: Change,
  { pace }: RecordedEvent,
  milliseconds: number,
  frames: number,
): Change | undefined {
  if (change.type === 'put' && change.record.kind === 'stroke') {
    const { samples } = change.record as StrokeRecord;
    const length = samples.length - 4 * countAfter(samples, 4, 2, milliseconds);
    const record: StrokeRecord = { ...(change.record as StrokeRecord), samples: samples.slice(0, length) };
    return length > 0 ? { type: 'put', record } : undefined;
  }
  if (change.type === 'entry' && change.field === 'wipes' && pace && change.value) {
    const { way } = change.value as SweptWipe;
    const corners = pace.length - countAfter(pace, 1, 0, frames);
    return way && corners > 0 ? { ...change, value: { ...change.value, way: way.slice(0, 2 * corners) } } : undefined;
  }
  return undefined;
}

/**
 * Number of entries at the end of a list that are later than `time`. An entry has `size` numbers; the one at `place` is
 * its time.
 */
function countAfter(list: readonly number[], size: number, place: number, time: number): number {
  let count = 0;
  for (let at = list.length - size; at >= 0 && list[at + place]! > time; at -= size) count++;
  return count;
}

/**
 * Returns the transform at a frame. `way` has seven numbers for each moment: the frame, then a transform relative to
 * the objects' final position.
 */
function placeOnWay(way: readonly number[], frame: number): Transform {
  const at = Math.max(0, way.length - 7 - 7 * countAfter(way, 7, 0, frame));
  return way.slice(at + 1, at + 7) as unknown as Transform;
}

/** Reuses the samples of a stroke that is also on the board, because outlines are cached by their samples. */
function withSamples(event: TimedEvent, samplesOf: (id: string) => readonly number[] | undefined): TimedEvent {
  const changes = event.changes.map((change) => {
    if (change.type !== 'put' || change.record.kind !== 'stroke') return change;
    const record = change.record as StrokeRecord;
    const samples = samplesOf(record.id);
    const isOne = samples?.length === record.samples.length && samples.every((each, at) => each === record.samples[at]);
    return isOne && samples !== record.samples ? { ...change, record: { ...record, samples } } : change;
  });
  return { ...event, changes };
}
