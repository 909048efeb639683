import type { PlacedClip } from './clips.ts';

/** Finds where on the timeline something plays that was recorded at some source frame. */
export class SourceFrames {
  /** The clips in the order in which they were recorded. */
  readonly #recorded: readonly PlacedClip[];
  /** For each clip, the last of those that go on where it ends. */
  readonly #lasts: PlacedClip[] = [];

  constructor(clips: readonly PlacedClip[]) {
    this.#recorded = clips.toSorted((one, other) => one.source - other.source);
    for (const clip of clips.toReversed()) {
      const next = this.#lasts[clip.index + 1];
      const goesOn = next && clips[clip.index + 1]!.source === clip.source + clip.duration;
      this.#lasts[clip.index] = goesOn ? next : clip;
    }
  }

  /** Nothing where it was taken out of the recording. */
  clipAt(frame: number): PlacedClip | undefined {
    const clip = this.#recorded[this.#firstAfter(frame) - 1];
    return clip && frame < clip.source + clip.duration ? clip : undefined;
  }

  /** Those that hold some of these source frames, as they were recorded. */
  clipsIn(from: number, until: number): PlacedClip[] {
    const inside = this.#recorded.slice(Math.max(0, this.#firstAfter(from) - 1), this.#firstAfter(until));
    return inside.filter(({ source, duration }) => source < until && source + duration > from);
  }

  /**
   * For how many frames of the timeline something goes on that began in a clip. What was put in behind that ends it at
   * once.
   */
  lengthFrom(clip: PlacedClip, frame: number, duration: number): number {
    const last = this.#lasts[clip.index]!;
    const until = Math.min(frame + duration, last.source + last.duration);
    const end = this.clipAt(until) ?? last;
    const isWithin = end.index >= clip.index && end.index <= last.index;
    return Math.max(0, timelineFrame(isWithin ? end : last, until) - timelineFrame(clip, frame));
  }

  /** The first that begins later. */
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

/** Where on the timeline a source frame of a clip plays. */
export function timelineFrame({ source, start, isCut }: PlacedClip, frame: number): number {
  return isCut ? start : start + frame - source;
}
