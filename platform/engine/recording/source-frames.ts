import type { PlacedClip } from './clips.ts';

/** Finds the position on the timeline of what was recorded at a source frame. */
export class SourceFrames {
  /** The clips, sorted by source frame. */
  readonly #recorded: readonly PlacedClip[];
  /** For each clip, the last one of the clips that continue it without a gap. */
  readonly #lasts: PlacedClip[] = [];

  constructor(clips: readonly PlacedClip[]) {
    this.#recorded = clips.toSorted((one, other) => one.source - other.source);
    for (const clip of clips.toReversed()) {
      const next = this.#lasts[clip.index + 1];
      const goesOn = next && clips[clip.index + 1]!.source === clip.source + clip.duration;
      this.#lasts[clip.index] = goesOn ? next : clip;
    }
  }

  /** The clip that plays a source frame, or undefined if that was removed. */
  clipAt(frame: number): PlacedClip | undefined {
    const clip = this.#recorded[this.#firstAfter(frame) - 1];
    return clip && frame < clip.source + clip.duration ? clip : undefined;
  }

  /** The clips with any of these source frames, in the order in which they were recorded. */
  clipsIn(from: number, until: number): PlacedClip[] {
    const inside = this.#recorded.slice(Math.max(0, this.#firstAfter(from) - 1), this.#firstAfter(until));
    return inside.filter(({ source, duration }) => source < until && source + duration > from);
  }

  /** How long an event that begins in a clip lasts on the timeline. It ends early where something else was inserted. */
  lengthFrom(clip: PlacedClip, frame: number, duration: number): number {
    const last = this.#lasts[clip.index]!;
    const until = Math.min(frame + duration, last.source + last.duration);
    const end = this.clipAt(until) ?? last;
    const isWithin = end.index >= clip.index && end.index <= last.index;
    return Math.max(0, timelineFrame(isWithin ? end : last, until) - timelineFrame(clip, frame));
  }

  /** Index of the first clip that begins after a source frame. */
  #firstAfter(frame: number): number {
    let from = 0;
    let to = this.#recorded.length;
    while (from < to) {
      const middle = (from + to) >> 1;
      if (this.#recorded[middle]!.source <= frame) from = middle + 1;
      else to = middle;
    }
    return from;
  }
}

/** Converts a source frame of a clip into a frame of the timeline. */
export function timelineFrame({ source, start, isCut }: PlacedClip, frame: number): number {
  return isCut ? start : start + frame - source;
}
