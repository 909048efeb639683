import type { Change, RecordingRecord } from '../records/index.ts';
import { type Clips, changeClips, type FrameRange, framesIn, placeClips } from './clips.ts';
import { minFrames, setClips, toCut } from './edits.ts';
import { blocksOf, evenPace } from './even-pace.ts';
import { type EventSource, type TimedEvent, timelineOf } from './timeline.ts';

/** Maximum pause before the next stroke (seconds). */
const maxPause = 0.5;

/**
 * Shortens long pauses in a range, in which nothing is drawn or `heard`. Parts without any sound also get an even
 * drawing speed; elsewhere the drawing must stay in time with the voice.
 */
export function smooth(recording: RecordingRecord, range: FrameRange, heard: readonly FrameRange[]): Change[] {
  const { events, sounds } = timelineOf(recording);
  const pause = Math.round(maxPause * recording.framesPerSecond);
  const drawn = events.map(({ frame, duration }) => ({ offset: frame, duration }));
  const sounding = [...heard, ...sounds.map(({ frame, duration }) => ({ offset: frame, duration }))];
  const cuts: FrameRange[] = [];
  const timings: Change[] = [];
  for (const run of runsIn(recording.clips, range)) {
    if (sounding.some((stretch) => meet(stretch, run))) {
      cuts.push(...restsIn(run, [...heard, ...drawn]).map((rest) => shorten(rest, pause)));
      continue;
    }
    const { own, free } = whatIsFree(run, events);
    const { moved, rest } = evenPace(own, free, pause);
    cuts.push(rest);
    const sources = moved.map(({ event, frame, duration }) => {
      return { recorded: event.recorded!, frame: run.source + frame - run.offset, duration };
    });
    timings.push(...[...sources, ...straysAmong(sources, run, recording)].map((source) => retime(recording, source)));
  }
  // From the last to the first, so that no cut shifts the next one.
  const clips = cuts
    .filter(({ duration }) => duration > 0)
    .sort((one, other) => other.offset - one.offset)
    .reduce<Clips>((all, cut) => changeClips(all, cut, (inside) => inside.map(toCut)), recording.clips);
  return framesIn(clips) < minFrames ? [] : [...setClips(recording, clips), ...timings];
}

interface MovedSource {
  readonly recorded: EventSource;
  readonly frame: number;
  readonly duration: number;
}

function retime({ id }: RecordingRecord, { recorded: { key, stretches }, frame, duration }: MovedSource): Change {
  const value = { frame, duration, ...(stretches && { stretches }) };
  return { type: 'entry', id, field: 'timings', key, value };
}

/**
 * Events whose object is gone aren't on the timeline. They move with the event before them: otherwise they could land
 * after a later event that adds the same object again.
 */
function straysAmong(moved: readonly MovedSource[], { source }: Run, recording: RecordingRecord): MovedSource[] {
  const [first] = moved;
  const last = moved.at(-1);
  if (!first || !last) return [];
  const present = new Set(timelineOf(recording).events.map(({ recorded }) => recorded?.key));
  return Object.entries(recording.events).flatMap(([key, event]) => {
    const timing = recording.timings?.[key] ?? event;
    if (present.has(key) || timing.frame < source || timing.frame > last.recorded.frame) return [];
    const before = moved.findLast(({ recorded }) => recorded.frame <= timing.frame);
    const frame = before?.frame ?? Math.min(timing.frame, first.frame);
    return { recorded: { ...timing, key, event }, frame, duration: 0 };
  });
}

/** Part of the timeline that was recorded without a break. */
interface Run extends FrameRange {
  readonly source: number;
}

function runsIn(clips: Clips, { offset, duration }: FrameRange): Run[] {
  return placeClips(clips).flatMap(({ start, length, source }) => {
    const from = Math.max(start, offset);
    const until = Math.min(start + length, offset + duration);
    return from < until ? { offset: from, duration: until - from, source: source + from - start } : [];
  });
}

/** The events that lie completely inside a run, and the part of the run in which no other event takes place. */
function whatIsFree(run: Run, events: readonly TimedEvent[]): { own: TimedEvent[]; free: FrameRange } {
  const end = run.offset + run.duration;
  const isOwn = ({ recorded }: TimedEvent) =>
    recorded !== undefined && recorded.frame >= run.source && recorded.frame < run.source + run.duration;
  const own: TimedEvent[] = [];
  let from = run.offset;
  let until = end;
  for (const { events: together, ...block } of blocksOf(events)) {
    if (block.until < run.offset || block.from >= end) continue;
    const others = together.filter((event) => !isOwn(event));
    const beginsBefore = block.from < run.offset || others.some(({ frame }) => frame <= run.offset);
    const endsBehind = block.until > end || others.some(({ frame }) => frame >= end);
    if (beginsBefore) from = Math.max(from, Math.ceil(block.until));
    if (endsBehind) until = Math.min(until, Math.floor(block.from));
    if (!beginsBefore && !endsBehind) own.push(...together);
  }
  return { own, free: { offset: from, duration: Math.max(0, until - from) } };
}

/** The parts of a range in which nothing happens. */
function restsIn({ offset, duration }: FrameRange, busy: readonly FrameRange[]): FrameRange[] {
  const end = offset + duration;
  const rests: FrameRange[] = [];
  let from = offset;
  for (const stretch of [...busy].sort((one, other) => one.offset - other.offset)) {
    const until = Math.min(end, Math.floor(stretch.offset));
    if (until > from) rests.push({ offset: from, duration: until - from });
    from = Math.max(from, Math.ceil(stretch.offset + stretch.duration));
  }
  if (end > from) rests.push({ offset: from, duration: end - from });
  return rests;
}

/** The part of a pause that is too long. It is taken from the middle, so that no speech is cut off. */
function shorten({ offset, duration }: FrameRange, maxDuration: number): FrameRange {
  return { offset: offset + Math.floor(maxDuration / 2), duration: Math.max(0, duration - maxDuration) };
}

function meet(one: FrameRange, other: FrameRange): boolean {
  return one.offset < other.offset + other.duration && other.offset < one.offset + one.duration;
}
