import { clamp } from '#common';
import { type BoardRecord, type Change, pathLength, type StrokeRecord } from '../records/index.ts';
import type { FrameRange } from './clips.ts';
import type { TimedEvent } from './timeline.ts';

interface MovedEvent {
  readonly event: TimedEvent;
  readonly frame: number;
  readonly duration: number;
}

/** Events without a pause between them. They can overlap if several people draw at once. */
interface Block {
  readonly events: TimedEvent[];
  readonly from: number;
  until: number;
}

/** Maximum factor by which a stroke becomes faster or slower. */
const maxDistance = 4;

/**
 * Gives all events in a stretch of the timeline the same drawing speed, and equal pauses between them. `rest` is the
 * unused time at its end.
 */
export function evenPace(
  events: readonly TimedEvent[],
  { offset, duration }: FrameRange,
  maxPause: number,
): { moved: MovedEvent[]; rest: FrameRange } {
  const blocks = blocksOf(events);
  const end = offset + duration;
  const pauses = blocks.slice(1).map(({ from }, index) => from - blocks[index]!.until);
  const pause = Math.min(maxPause, median(pauses) ?? maxPause);
  const pace = median(blocks.filter((block) => wayOf(block) > 0).map((block) => lengthOf(block) / wayOf(block)));
  let at = offset + Math.min(pause, (blocks[0]?.from ?? end) - offset);
  const places = blocks.map((block) => {
    const length = lengthOf(block);
    const even = wayOf(block) > 0 ? clamp(wayOf(block) * pace!, length / maxDistance, length * maxDistance) : length;
    const place = { block, at, stretch: length > 0 ? even / length : 1 };
    at += even + pause;
    return place;
  });
  const last = blocks.at(-1);
  // Keep at least one frame after the last event, so that it is seen.
  const needed = last ? at - pause + Math.max(1, Math.min(pause, end - last.until)) - offset : at - offset;
  // If most strokes were drawn too fast, there isn't enough time to slow all of them down fully.
  const scale = Math.min(1, duration / needed);
  const until = Math.ceil(offset + needed * scale);
  const all = places.flatMap((place) => {
    const frameOf = (frame: number) =>
      offset + scale * (place.at - offset + (frame - place.block.from) * place.stretch);
    return place.block.events.map((event) => {
      return { event, frame: Math.floor(frameOf(event.frame)), duration: event.duration * place.stretch * scale };
    });
  });
  const rest = { offset: until, duration: Math.max(0, end - until) };
  // If one event moves, all do: otherwise their order could change.
  return { moved: rest.duration > 0 || all.some(isMoved) ? all : [], rest };
}

function isMoved({ event, frame, duration }: MovedEvent): boolean {
  return Math.abs(event.frame - frame) > 1 || Math.abs(event.duration - duration) > 1;
}

export function blocksOf(events: readonly TimedEvent[]): Block[] {
  const blocks: Block[] = [];
  for (const event of events) {
    const last = blocks.at(-1);
    const until = event.frame + event.duration;
    if (last && event.frame <= last.until) {
      last.events.push(event);
      last.until = Math.max(last.until, until);
    } else blocks.push({ events: [event], from: event.frame, until });
  }
  return blocks;
}

function lengthOf({ from, until }: Block): number {
  return until - from;
}

/** Total length of the strokes. */
function wayOf({ events }: Block): number {
  return events.flatMap(({ changes }) => changes.map(lineLength)).reduce((sum, length) => sum + length, 0);
}

function lineLength(change: Change): number {
  return change.type === 'put' && isStroke(change.record) ? pathLength(change.record.samples, 4) : 0;
}

function isStroke(record: BoardRecord): record is StrokeRecord {
  return record.kind === 'stroke';
}

function median(values: readonly number[]): number | undefined {
  return [...values].sort((one, other) => one - other)[values.length >> 1];
}
