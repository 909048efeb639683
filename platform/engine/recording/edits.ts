import { isSame } from '../observable-values.ts';
import type { Change, RecordedClip, RecordedSound, RecordingRecord } from '../records/index.ts';
import type { RecordingRate } from '../vocabulary.ts';
import { type Clips, changeClips, type FrameRange, framesIn } from './clips.ts';
import { type TimedSound, timelineOf } from './timeline.ts';

/**
 * Edits of a recording, as changes of the board. None of them rewrites the recorded drawings, which may be very large.
 * An edit that has no effect returns no changes.
 */

/** Removes time but keeps what was drawn in it, which then appears at once: the remaining frames look as before. */
export function removeTime(recording: RecordingRecord, range: FrameRange): Change[] {
  const { offset, duration } = inside(recording, range);
  if (duration === 0) return [];
  const count = framesIn(recording.clips);
  // No frame follows that could need what happened here.
  if (offset + duration === count || count - duration < minFrames) return removeTimeAndEvents(recording, range);
  return setClips(
    recording,
    changeClips(recording.clips, { offset, duration }, (clips) => clips.map(toCut)),
  );
}

/** Removes time together with everything that happened in it. */
export function removeTimeAndEvents(recording: RecordingRecord, range: FrameRange): Change[] {
  const { id, clips } = recording;
  const { offset, duration } = inside(recording, range);
  const count = framesIn(clips);
  if (duration === 0) return [];
  if (count - duration < minFrames) return [{ type: 'remove', id }];
  const isEnd = offset + duration === count;
  const given = isEnd ? [] : eventsIn(recording, range).filter(({ event }) => event.isGiven);
  const rest = changeClips(clips, { offset, duration }, () =>
    given.map(({ frame }) => ({ source: frame, duration: 1, isCut: true })),
  );
  return [...setClips(recording, rest), ...clearRange(recording, range)];
}

/** A recording with fewer frames is removed. */
export const minFrames = 2;

/** Removes the events and sounds of a range, but not its time. */
export function clearRange(recording: RecordingRecord, range: FrameRange, keyOf?: KeyOfPiece): Change[] {
  return [...removeEvents(recording, range), ...silence(recording, range, keyOf)];
}

/** Returns the key for a piece that is split off a sound, by the sound's key and the source frame where the piece ends. */
type KeyOfPiece = (sound: string, end: number) => string;

/** Removes the events of a range, except those that only record how the slide looked when recording began. */
export function removeEvents(recording: RecordingRecord, range: FrameRange): Change[] {
  const events = eventsIn(recording, range).filter(({ event }) => !event.isGiven);
  return events.flatMap(({ key }) => removeEvent(recording, key));
}

export function removeEvent({ id, timings }: RecordingRecord, key: string): Change[] {
  const event: Change = { type: 'entry', id, field: 'events', key };
  return timings?.[key] ? [event, { type: 'entry', id, field: 'timings', key }] : [event];
}

export function silence(recording: RecordingRecord, { offset, duration }: FrameRange, keyOf?: KeyOfPiece): Change[] {
  const silent = new Map<string, FrameRange[]>();
  for (const { key, frame, duration: length, source } of timelineOf(recording).sounds) {
    const from = Math.max(frame, offset);
    const until = Math.min(frame + length, offset + duration);
    const stretch = { offset: source + from - frame, duration: until - from };
    if (from < until) silent.set(key, [...(silent.get(key) ?? []), stretch]);
  }
  return [...silent].flatMap(([key, stretches]) => cutSound(recording, key, stretches, () => undefined, keyOf));
}

export function speedUp(recording: RecordingRecord, range: FrameRange, rate: RecordingRate): Change[] {
  const atRate = ({ rate: _, ...clip }: RecordedClip) => (clip.isCut || rate === 1 ? clip : { ...clip, rate });
  return setClips(
    recording,
    changeClips(recording.clips, inside(recording, range), (clips) => clips.map(atRate)),
  );
}

/** Splits a sound at a frame of the timeline. */
export function splitSound(recording: RecordingRecord, sound: TimedSound, frame: number): Change[] {
  const first = frame - sound.frame;
  if (first <= 0 || first >= sound.duration) return [];
  const stretch = { offset: sound.source + first, duration: sound.duration - first };
  return cutSound(recording, sound.key, [stretch], (piece) => piece);
}

export function removeSound(recording: RecordingRecord, { key, source, duration }: TimedSound): Change[] {
  return cutSound(recording, key, [{ offset: source, duration }], () => undefined);
}

/** Fades a sound in from silence. */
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

/** Replaces stretches of a sound, given in source frames, by what `change` returns for them. */
function cutSound(
  { id, sounds }: RecordingRecord,
  key: string,
  stretches: readonly FrameRange[],
  change: (piece: RecordedSound) => RecordedSound | undefined,
  keyOf: KeyOfPiece = () => crypto.randomUUID(),
): Change[] {
  const sound = sounds[key];
  if (!sound) return [];
  const pieces: RecordedSound[] = [];
  let from = sound.frame;
  const end = sound.frame + sound.duration;
  for (const { offset, duration } of stretches.toSorted((one, other) => one.offset - other.offset)) {
    const until = Math.min(end, offset + duration);
    // The sound may have been cut since the caller looked at it.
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
  return pieces.map((piece, index) => set(index === 0 ? key : keyOf(key, piece.frame + piece.duration), piece));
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

/** Limits a range to the frames of the recording. */
function inside({ clips }: RecordingRecord, { offset, duration }: FrameRange): FrameRange {
  const count = framesIn(clips);
  const from = Math.min(count, Math.max(0, Math.round(offset)));
  const until = Math.min(count, Math.max(from, Math.round(offset + duration)));
  return { offset: from, duration: until - from };
}
