import type { Change, FileHash, RecordedClip, RecordedSound, RecordingRecord } from '../records/index.ts';
import { RecordingMode } from '../vocabulary.ts';
import { changeClips, framesIn, joinClips, placeClips, splitClips } from './clips.ts';
import { clearRange } from './edits.ts';

/**
 * Where a new part goes in an existing recording. Frames are those of the timeline unless they are called source
 * frames. The first new frame is the one after the playhead, or 0 in an empty recording.
 */
export class Take {
  readonly #recording: RecordingRecord;
  readonly #mode: RecordingMode;
  readonly #first: number;
  readonly #count: number;
  /** First source frame that isn't used yet. */
  readonly #source: number;
  /** Keys of what overwriting leaves of older sounds. Each write changes these pieces, so they must keep their keys. */
  readonly #pieces = new Map<string, string>();

  constructor(recording: RecordingRecord, mode: RecordingMode, first: number) {
    this.#recording = recording;
    this.#mode = mode;
    this.#count = framesIn(recording.clips);
    this.#first = Math.min(first, this.#count);
    this.#source = sourceEnd(recording);
  }

  /** Converts a frame of the timeline into the source frame to record at. */
  sourceAt(frame: number): number {
    const clip = placeClips(this.#clipsUntil(frame + 1)).find(({ start, length }) => frame < start + length);
    return clip ? clip.source + frame - clip.start : this.#source;
  }

  /** The sound entries for a file that was recorded between two frames: one for each clip that it overlaps. */
  soundsBetween(from: number, until: number, file: FileHash): RecordedSound[] {
    return placeClips(this.#clipsUntil(until)).flatMap(({ source, start, length }) => {
      const first = Math.max(from, start);
      const duration = Math.min(until, start + length) - first;
      return duration > 0 ? { frame: source + first - start, duration, file, offset: first - from } : [];
    });
  }

  /** The changes to the recording when the playhead has reached a frame. */
  changesUntil(frame: number): Change[] {
    const { id } = this.#recording;
    const clips: Change = { type: 'set', id, field: 'clips', value: this.#clipsUntil(frame) };
    if (this.#mode !== RecordingMode.Overwrite) return [clips];
    const range = { offset: this.#first, duration: frame - this.#first };
    const changes = clearRange(this.#recording, range, (sound, end) => this.#pieceKey(`${sound} ${end}`));
    const left = new Set(changes.flatMap((change) => (change.type === 'entry' && change.value ? change.key : [])));
    const overwritten = [...this.#pieces.values()].filter((key) => !left.has(key));
    return [clips, ...changes, ...overwritten.map((key): Change => ({ type: 'entry', id, field: 'sounds', key }))];
  }

  #pieceKey(name: string): string {
    const key = this.#pieces.get(name) ?? crypto.randomUUID();
    this.#pieces.set(name, key);
    return key;
  }

  #clipsUntil(frame: number): readonly RecordedClip[] {
    const { clips } = this.#recording;
    const first = this.#mode === RecordingMode.Mix ? this.#count : this.#first;
    const duration = Math.max(0, frame - first);
    const own = { source: this.#source, duration };
    if (this.#mode === RecordingMode.Overwrite) return changeClips(clips, { offset: first, duration }, () => [own]);
    const [before, after] = splitClips(clips, first);
    return joinClips([...before, own, ...after]);
  }
}

function sourceEnd({ clips, events, sounds, speech = {} }: RecordingRecord): number {
  const ends = [
    ...clips.map(({ source, duration }) => source + duration),
    ...Object.values(events).map(({ frame }) => frame + 1),
    ...Object.values(sounds).map(({ frame, duration }) => frame + duration),
    ...Object.values(speech).map(({ frame }) => frame + 1),
  ];
  return Math.ceil(ends.reduce((latest, end) => Math.max(latest, end), 0));
}
