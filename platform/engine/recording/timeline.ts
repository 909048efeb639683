import type { Playing } from '../media/players.ts';
import type { Change, FileHash, RecordedEvent, RecordedTiming, RecordingRecord } from '../records/index.ts';
import type { RecordingRate } from '../vocabulary.ts';
import { type PlacedClip, placeClips } from './clips.ts';
import { FollowedPlayers } from './followed-players.ts';
import { SourceFrames, timelineFrame } from './source-frames.ts';
import { withoutStrays } from './stray-changes.ts';

/** A recording as it plays. All frames are those of the timeline, unless they are called source frames. */
export interface Timeline {
  readonly framesPerSecond: number;
  readonly framesCount: number;
  /** In the order in which they happen. */
  readonly events: readonly TimedEvent[];
  readonly sounds: readonly TimedSound[];
  /** Stretches through which the playhead goes faster; their frames count all the same. */
  readonly rates: readonly TimedRate[];
}

export interface TimedEvent {
  readonly frame: number;
  readonly duration: number;
  /** Each is about something that is there by then. */
  readonly changes: readonly Change[];
  readonly player?: Playing;
  /** What it comes from. What keeps a film in its place after a cut comes from nothing. */
  readonly recorded?: EventSource;
}

/** An event of the recording, at its source frame. */
export interface EventSource extends RecordedTiming {
  readonly key: string;
  readonly event: RecordedEvent;
}

/** A stretch of a sound that plays without a break. */
export interface TimedSound {
  /** Of the sound in the recording. */
  readonly key: string;
  readonly frame: number;
  readonly duration: number;
  readonly file: FileHash;
  /** Where in the file it begins, in frames. */
  readonly offset: number;
  /** From here, between 0 and 1, it comes up to 1 over `fadeIn` frames. */
  readonly startVolume: number;
  readonly fadeIn: number;
  /** Its first source frame. */
  readonly source: number;
}

export interface TimedRate {
  readonly frame: number;
  readonly duration: number;
  readonly rate: RecordingRate;
  /** Its first source frame. */
  readonly source: number;
}

const timelines = new WeakMap<RecordingRecord, Timeline>();

/** Worked out once for each record. */
export function timelineOf(recording: RecordingRecord): Timeline {
  let timeline = timelines.get(recording);
  if (!timeline) {
    timeline = layOut(recording);
    timelines.set(recording, timeline);
  }
  return timeline;
}

function layOut(recording: RecordingRecord): Timeline {
  const clips = placeClips(recording.clips);
  const last = clips.at(-1);
  return {
    framesPerSecond: recording.framesPerSecond,
    framesCount: last ? last.start + last.length : 0,
    events: withoutStrays(layOutEvents(recording, clips), recording.slide),
    sounds: layOutSounds(recording, clips),
    rates: layOutRates(clips),
  };
}

function layOutEvents(recording: RecordingRecord, clips: readonly PlacedClip[]): TimedEvent[] {
  const sources = new SourceFrames(clips);
  const byClip = new Map<PlacedClip, TimedEvent[]>();
  for (const [key, event] of Object.entries(recording.events)) {
    const timing = recording.timings?.[key] ?? event;
    const clip = sources.clipAt(timing.frame);
    if (!clip) continue;
    const { changes, player } = event;
    const timed: TimedEvent = {
      frame: timelineFrame(clip, timing.frame),
      duration: sources.lengthFrom(clip, timing.frame, timing.duration ?? 0),
      changes,
      ...(player && { player }),
      recorded: { ...timing, key, event },
    };
    const inside = byClip.get(clip);
    if (inside) inside.push(timed);
    else byClip.set(clip, [timed]);
  }
  const players = new FollowedPlayers(recording.framesPerSecond);
  return clips.flatMap((clip) => {
    const { source, duration, start, isCut } = clip;
    players.enter(source);
    const inside = (byClip.get(clip) ?? []).sort(byTime);
    for (const event of inside) players.follow(event, event.recorded!.frame);
    // Where time is cut out, the films that play are as far as they would have been.
    const playing = players.leave(source + duration);
    if (isCut) inside.push(...playing.map((player) => ({ frame: start, duration: 0, changes: [], player })));
    return inside;
  });
}

/** A lesson has some hundreds. A file that claims to have more must not stop the page. */
const mostSounds = 20_000;

function layOutSounds({ sounds }: RecordingRecord, clips: readonly PlacedClip[]): TimedSound[] {
  const sources = new SourceFrames(clips);
  const timed: TimedSound[] = [];
  for (const [key, { frame, duration, file, offset, fadeIn = 0 }] of Object.entries(sounds)) {
    for (const clip of sources.clipsIn(frame, frame + duration)) {
      if (clip.isCut) continue;
      if (timed.length >= mostSounds) return timed;
      const source = Math.max(clip.source, frame);
      const length = Math.min(clip.source + clip.duration, frame + duration) - source;
      const start = clip.start + source - clip.source;
      const last = timed.at(-1);
      if (last?.key === key && last.frame + last.duration === start && last.source + last.duration === source) {
        timed[timed.length - 1] = { ...last, duration: last.duration + length };
        continue;
      }
      const into = source - frame;
      timed.push({
        key,
        frame: start,
        duration: length,
        file,
        offset: offset + into,
        startVolume: into < fadeIn ? into / fadeIn : 1,
        fadeIn: Math.max(0, fadeIn - into),
        source,
      });
    }
  }
  return timed.sort((one, other) => one.frame - other.frame);
}

function layOutRates(clips: readonly PlacedClip[]): TimedRate[] {
  const rates: TimedRate[] = [];
  for (const { rate, start, length, source } of clips) {
    if (rate === undefined || length === 0) continue;
    const last = rates.at(-1);
    if (last?.rate === rate && last.frame + last.duration === start) {
      rates[rates.length - 1] = { ...last, duration: last.duration + length };
    } else rates.push({ frame: start, duration: length, rate, source });
  }
  return rates;
}

/** Two events of one frame happen in the order in which they were recorded, or else in that of their keys. */
function byTime({ recorded: one }: TimedEvent, { recorded: other }: TimedEvent): number {
  return one!.frame - other!.frame || one!.event.frame - other!.event.frame || (one!.key < other!.key ? -1 : 1);
}
