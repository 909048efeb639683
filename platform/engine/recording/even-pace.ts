import { clamp } from '#common';
import type { BoardRecord, Change, StrokeRecord } from '../records/index.ts';
import type { FrameRange } from './clips.ts';
import type { TimedEvent } from './timeline.ts';

interface MovedEvent {
  readonly event: TimedEvent;
  readonly frame: number;
  readonly duration: number;
}

/** What went on without a pause: more than one thing where several hands were at work. */
interface Block {
  readonly events: TimedEvent[];
  readonly from: number;
  until: number;
}

/** No line is drawn so many times faster or slower than the hand drew it. */
const furthest = 4;

/**
 * What happens in a stretch of the timeline, at one pace and with the same pause between any two. `rest` are the frames at
 * its end that nobody needs any more.
 */
export function evenPace(
  events: readonly TimedEvent[],
  { offset, duration }: FrameRange,
  longestPause: number,
): { moved: MovedEvent[]; rest: FrameRange } {
  const blocks = blocksOf(events);
  const end = offset + duration;
  const pauses = blocks.slice(1).map(({ from }, index) => from - blocks[index]!.until);
  const pause = Math.min(longestPause, median(pauses) ?? longestPause);
  const pace = median(blocks.filter((block) => wayOf(block) > 0).map((block) => lengthOf(block) / wayOf(block)));
  let at = offset + Math.min(pause, (blocks[0]?.from ?? end) - offset);
  const places = blocks.map((block) => {
    const length = lengthOf(block);
    const even = wayOf(block) > 0 ? clamp(wayOf(block) * pace!, length / furthest, length * furthest) : length;
    const place = { block, at, stretch: length > 0 ? even / length : 1 };
    at += even + pause;
    return place;
  });
  const last = blocks.at(-1);
  // What happens last is seen for a frame at least.
  const needed = last ? at - pause + Math.max(1, Math.min(pause, end - last.until)) - offset : at - offset;
  // Where the hand was mostly too fast there isn't the time to slow it down as much.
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
  // Those that are nearly right move with the others, or one could come before another.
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

/** How far the hand went that drew. */
function wayOf({ events }: Block): number {
  return events.flatMap(({ changes }) => changes.map(lineLength)).reduce((sum, length) => sum + length, 0);
}

function lineLength(change: Change): number {
  if (change.type !== 'put' || !isStroke(change.record)) return 0;
  const { samples } = change.record;
  let length = 0;
  for (let at = 4; at < samples.length; at += 4) {
    length += Math.hypot(samples[at]! - samples[at - 4]!, samples[at + 1]! - samples[at - 3]!);
  }
  return length;
}

function isStroke(record: BoardRecord): record is StrokeRecord {
  return record.kind === 'stroke';
}

function median(values: readonly number[]): number | undefined {
  return [...values].sort((one, other) => one - other)[values.length >> 1];
}
