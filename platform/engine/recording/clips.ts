import type { RecordedClip } from '../records/index.ts';

/** Frames of the timeline, from `offset` up to but not including `offset + duration`. */
export interface FrameRange {
  readonly offset: number;
  readonly duration: number;
}

export type Clips = readonly RecordedClip[];

/** A clip with its position on the timeline. */
export interface PlacedClip extends RecordedClip {
  /** Position in the list of clips. */
  readonly index: number;
  readonly start: number;
  /** 0 if the clip is cut out. */
  readonly length: number;
}

export function framesIn(clips: Clips): number {
  return clips.reduce((count, clip) => count + lengthOf(clip), 0);
}

export function placeClips(clips: Clips): PlacedClip[] {
  let start = 0;
  return joinClips(clips).map((clip, index) => {
    const placed = { ...clip, index, start, length: lengthOf(clip) };
    start += placed.length;
    return placed;
  });
}

/** Splits the clips at a frame of the timeline. A cut at exactly that frame belongs to the second part. */
export function splitClips(clips: Clips, frame: number): [before: RecordedClip[], after: RecordedClip[]] {
  const before: RecordedClip[] = [];
  const after: RecordedClip[] = [];
  let start = 0;
  for (const clip of clips) {
    const inside = frame - start;
    const length = lengthOf(clip);
    if (inside <= 0) after.push(clip);
    else if (inside >= length) before.push(clip);
    else {
      before.push({ ...clip, duration: inside });
      after.push({ ...clip, source: clip.source + inside, duration: clip.duration - inside });
    }
    start += length;
  }
  return [before, after];
}

/** Replaces the clips inside a range by what `change` returns for them. */
export function changeClips(clips: Clips, { offset, duration }: FrameRange, change: (inside: Clips) => Clips): Clips {
  const [before, rest] = splitClips(clips, offset);
  const [inside, after] = splitClips(rest, duration);
  return joinClips([...before, ...change(inside), ...after]);
}

/** Merges clips that continue each other, and drops empty ones. */
export function joinClips(clips: Clips): Clips {
  const joined: RecordedClip[] = [];
  for (const clip of clips) {
    const last = joined.at(-1);
    if (clip.duration === 0) continue;
    if (last && goOn(last, clip)) joined[joined.length - 1] = { ...last, duration: last.duration + clip.duration };
    else joined.push(clip);
  }
  return joined;
}

function lengthOf({ duration, isCut }: RecordedClip): number {
  return isCut ? 0 : duration;
}

function goOn(last: RecordedClip, next: RecordedClip): boolean {
  return (
    last.source + last.duration === next.source &&
    Boolean(last.isCut) === Boolean(next.isCut) &&
    (last.rate ?? 1) === (next.rate ?? 1)
  );
}
