import { BoardDocument } from '../document/document.ts';
import { History } from '../document/history.ts';
import {
  type BoardRecord,
  type Change,
  type RecordedEvent,
  type RecordingRecord,
  recordingId,
} from '../records/index.ts';
import { timelineOf } from './timeline.ts';

export const slide = 'slide';

export function put(id: string): Change {
  return { type: 'put', record: { kind: 'group', id, slide, order: 1 } as BoardRecord };
}

export function setAlpha(id: string, value: number): Change {
  return { type: 'set', id, field: 'alpha', value };
}

export function recordingOf(framesCount: number, events: readonly RecordedEvent[] = [], values = {}): RecordingRecord {
  return {
    kind: 'recording',
    id: recordingId(slide),
    slide,
    framesPerSecond: 30,
    clips: [{ source: 0, duration: framesCount }],
    events: Object.fromEntries(events.map((event, index) => [`event-${String(index).padStart(6, '0')}`, event])),
    sounds: {},
    ...values,
  };
}

/** A board with a recording, and an undo history for its edits. */
export class EditedBoard {
  readonly document = new BoardDocument('ada', (error) => {
    throw error;
  });
  readonly history = new History(this.document, () => {});
  readonly #id: string;

  constructor(recording: RecordingRecord) {
    this.#id = recording.id;
    this.document.run([{ type: 'put', record: recording }]);
  }

  /** Undefined once all of it was cut. */
  get recording(): RecordingRecord | undefined {
    return this.document.record(this.#id) as RecordingRecord | undefined;
  }

  /** Returns whether anything changed. */
  edit(edit: (recording: RecordingRecord) => readonly Change[]): boolean {
    return this.recording !== undefined && this.history.run(edit(this.recording));
  }
}

/** The objects on the slide at each frame, as text. */
export function picturesOf(recording: RecordingRecord): string[] {
  const { events, framesCount } = timelineOf(recording);
  const board = new BoardDocument('player', () => {});
  let next = 0;
  return Array.from({ length: framesCount }, (_, frame) => {
    for (; next < events.length && events[next]!.frame <= frame; next++) board.run(events[next]!.changes);
    return JSON.stringify(board.objects(slide));
  });
}
