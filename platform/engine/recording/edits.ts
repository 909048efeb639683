import type { Change, RecordedClip, RecordedSound, RecordingRecord } from '../records/index.ts';
import { isSame } from '../values.ts';
import type { RecordingRate } from '../vocabulary.ts';
import { type Clips, changeClips, type FrameRange, framesIn } from './clips.ts';
import { type TimedSound, timelineOf } from './timeline.ts';

/**
 * What becomes of a recording, as changes of its board. None of them writes anew what was drawn: that may be very large.
 * Without a change there is nothing to do.
 */

/** Takes out time. Whatever was drawn in it stays, and is there at once: all frames that are left look as they did. */
export function cutOut(recording: RecordingRecord, range: FrameRange): Change[] {
  const { offset, duration } = inside(recording, range);
  if (duration === 0) return [];
  const count = framesIn(recording.clips);
  // Nothing plays behind it that what happened there could matter to.
  if (offset + duration === count || count - duration < fewestFrames) return takeOut(recording, range);
  return setClips(
    recording,
    changeClips(recording.clips, { offset, duration }, (clips) => clips.map(toCut)),
  );
}

/** Takes out time with all that happened in it. */
export function takeOut(recording: RecordingRecord, range: FrameRange): Change[] {
  const { id, clips } = recording;
  const { offset, duration } = inside(recording, range);
  const count = framesIn(clips);
  if (duration === 0) return [];
  if (count - duration < fewestFrames) return [{ type: 'remove', id }];
  const isEnd = offset + duration === count;
  const given = isEnd ? [] : eventsIn(recording, range).filter(({ event }) => event.isGiven);
  const rest = changeClips(clips, { offset, duration }, () =>
    given.map(({ frame }) => ({ source: frame, duration: 1, isCut: true })),
  );
  return [...setClips(recording, rest), ...removeWhatPlays(recording, range)];
}

/** A recording of a single frame is none. */
export const fewestFrames = 2;

/** What happened in a range hasn't, and what was said there wasn't. The time stays. */
export function removeWhatPlays(recording: RecordingRecord, range: FrameRange): Change[] {
  return [...removeEvents(recording, range), ...silence(recording, range)];
}

/** How a slide was when somebody began to record is nothing that happened. */
export function removeEvents(recording: RecordingRecord, range: FrameRange): Change[] {
  const events = eventsIn(recording, range).filter(({ event }) => !event.isGiven);
  return events.flatMap(({ key }) => removeEvent(recording, key));
}

export function removeEvent({ id, timings }: RecordingRecord, key: string): Change[] {
  const event: Change = { type: 'entry', id, field: 'events', key };
  return timings?.[key] ? [event, { type: 'entry', id, field: 'timings', key }] : [event];
}

export function silence(recording: RecordingRecord, { offset, duration }: FrameRange): Change[] {
  const silent = new Map<string, FrameRange[]>();
  for (const { key, frame, duration: length, source } of timelineOf(recording).sounds) {
    const from = Math.max(frame, offset);
    const until = Math.min(frame + length, offset + duration);
    const stretch = { offset: source + from - frame, duration: until - from };
    if (from < until) silent.set(key, [...(silent.get(key) ?? []), stretch]);
  }
  return [...silent].flatMap(([key, stretches]) => cutSound(recording, key, stretches, () => undefined));
}

export function speedUp(recording: RecordingRecord, range: FrameRange, rate: RecordingRate): Change[] {
  const atRate = ({ rate: _, ...clip }: RecordedClip) => (clip.isCut || rate === 1 ? clip : { ...clip, rate });
  return setClips(
    recording,
    changeClips(recording.clips, inside(recording, range), (clips) => clips.map(atRate)),
  );
}

/** A stretch of sound becomes one of its own at a frame. */
export function splitSound(recording: RecordingRecord, sound: TimedSound, frame: number): Change[] {
  const first = frame - sound.frame;
  if (first <= 0 || first >= sound.duration) return [];
  const stretch = { offset: sound.source + first, duration: sound.duration - first };
  return cutSound(recording, sound.key, [stretch], (piece) => piece);
}

export function removeSound(recording: RecordingRecord, { key, source, duration }: TimedSound): Change[] {
  return cutSound(recording, key, [{ offset: source, duration }], () => undefined);
}

/** A stretch of sound comes up from silence. */
export function fadeIn(recording: RecordingRecord, sound: TimedSound): Change[] {
  const frames = Math.round(recording.framesPerSecond * fadeSeconds);
  return changeSound(recording, sound, { fadeIn: Math.min(sound.duration, frames) });
}

const fadeSeconds = 1;

export function changeSound(
  recording: RecordingRecord,
  { key, source, duration }: TimedSound,
  values: Partial<RecordedSound>,
): Change[] {
  return cutSound(recording, key, [{ offset: source, duration }], (piece) => ({ ...piece, ...values }));
}

/** Cuts stretches of source frames from a sound, and puts there what `change` makes of them. */
function cutSound(
  { id, sounds }: RecordingRecord,
  key: string,
  stretches: readonly FrameRange[],
  change: (piece: RecordedSound) => RecordedSound | undefined,
): Change[] {
  const sound = sounds[key];
  if (!sound) return [];
  const pieces: RecordedSound[] = [];
  let from = sound.frame;
  const end = sound.frame + sound.duration;
  for (const { offset, duration } of stretches.toSorted((one, other) => one.offset - other.offset)) {
    const until = Math.min(end, offset + duration);
    // It may have been cut since the caller looked at it.
    if (offset < from || offset >= until) continue;
    pieces.push(...pieceOf(sound, from, offset));
    pieces.push(...pieceOf(sound, offset, until).flatMap((piece) => change(piece) ?? []));
    from = until;
  }
  pieces.push(...pieceOf(sound, from, end));
  const set = (name: string, value?: RecordedSound): Change => ({
    type: 'entry',
    id,
    field: 'sounds',
    key: name,
    value,
  });
  if (pieces.length === 0) return [set(key)];
  return pieces.map((piece, index) => set(index === 0 ? key : crypto.randomUUID(), piece));
}

function pieceOf(sound: RecordedSound, from: number, until: number): RecordedSound[] {
  if (from >= until) return [];
  const { fadeIn: fade = 0, ...rest } = sound;
  const into = from - sound.frame;
  const piece = { ...rest, frame: from, duration: until - from, offset: sound.offset + into };
  return [fade > into ? { ...piece, fadeIn: fade - into } : piece];
}

function eventsIn(recording: RecordingRecord, { offset, duration }: FrameRange) {
  return timelineOf(recording).events.flatMap(({ frame, recorded }) =>
    recorded && frame >= offset && frame < offset + duration ? recorded : [],
  );
}

export function setClips({ id, clips }: RecordingRecord, value: Clips): Change[] {
  return isSame(clips, value) ? [] : [{ type: 'set', id, field: 'clips', value }];
}

export function toCut({ source, duration }: RecordedClip): RecordedClip {
  return { source, duration, isCut: true };
}

/** As much of a range as the recording has. */
function inside({ clips }: RecordingRecord, { offset, duration }: FrameRange): FrameRange {
  const count = framesIn(clips);
  const from = Math.min(count, Math.max(0, Math.round(offset)));
  const until = Math.min(count, Math.max(from, Math.round(offset + duration)));
  return { offset: from, duration: until - from };
}
