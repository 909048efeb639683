import type { Enumeration } from '../api/handle.ts';
import { type EngineColor, hexToColor } from '../color.ts';
import type { AnyRecord, BoardRecord, RecordingRecord, StrokeRecord } from '../records/index.ts';
import { type LineType, TrackChangeType, WhiteboardObjectType } from '../vocabulary.ts';
import type { FrameRange } from './clips.ts';
import { type Stretch, stretchesOf } from './stretches.ts';
import { type TimedSound, timelineOf } from './timeline.ts';

/** A range of frames in which one object changed or a sound plays, as scripts see it. */
export interface EngineSubtrack {
  readonly id: string;
  readonly objectId: string;
  /** The row that it is shown in. Subtracks that overlap in time get different rows while there are enough. */
  readonly zPosition: number;
  /** Range on the timeline. */
  readonly visualRange: FrameRange;
  /** Range in source frames. */
  readonly actualRange: FrameRange;
  readonly objectType: { readonly value: WhiteboardObjectType };
  readonly changeType: Readonly<Enumeration<TrackChangeType>>;
  readonly internalChangeType: string;
  readonly lineType?: Readonly<Enumeration<LineType>>;
  readonly color: EngineColor;
}

export interface CanvasSubtrack extends EngineSubtrack {
  readonly stretch: Stretch;
}

export interface AudioSubtrack extends EngineSubtrack {
  readonly sound: TimedSound;
}

/** Maximum number of rows. With more they would be too thin to click. */
const maxLines = 6;

/** Maximum number of subtracks whose row was chosen by the user. */
const maxMoved = 1000;

export function canvasSubtracksOf(
  recording: RecordingRecord,
  typeOf: (record: BoardRecord) => WhiteboardObjectType | undefined,
): CanvasSubtrack[] {
  const stretches = stretchesOf(timelineOf(recording));
  const lines = linesFor(
    stretches.map(({ object, frame, duration, parts }) => {
      return { frame, duration, line: parts[0]!.recorded.stretches?.[object]?.zPosition };
    }),
  );
  return stretches.map((stretch, index) => {
    const { object, type, frame, duration, parts, record } = stretch;
    const first = parts[0]!.recorded;
    const last = parts.at(-1)!.recorded;
    const { lineType } = record as Partial<StrokeRecord>;
    return {
      id: `${first.key} ${object}`,
      objectId: object,
      zPosition: lines[index]!,
      visualRange: { offset: frame, duration },
      actualRange: { offset: first.frame, duration: last.frame + (last.duration ?? 0) - first.frame },
      objectType: { value: typeOf(record) ?? WhiteboardObjectType.Placeholder },
      changeType: { value: type },
      internalChangeType: 'none',
      ...(lineType !== undefined && { lineType: { value: lineType } }),
      color: colorOf(record as AnyRecord),
      stretch,
    };
  });
}

export function audioSubtracksOf(recording: RecordingRecord): AudioSubtrack[] {
  const { sounds } = timelineOf(recording);
  const lines = linesFor(sounds.map(({ key, ...sound }) => ({ ...sound, line: recording.sounds[key]?.zPosition })));
  return sounds.map((sound, index) => {
    const { key, frame, duration, source } = sound;
    return {
      // The id contains the length: after a cut a sound needs a new waveform.
      id: `${key} ${source} ${duration}`,
      objectId: key,
      zPosition: lines[index]!,
      visualRange: { offset: frame, duration },
      actualRange: { offset: source, duration },
      objectType: { value: WhiteboardObjectType.Audio },
      changeType: { value: TrackChangeType.Speak },
      internalChangeType: 'none',
      color: voiceColor,
      sound,
    };
  });
}

/** Assigns each stretch the row that the user chose for it, or else the lowest free one. */
function linesFor(stretches: readonly { frame: number; duration: number; line?: number }[]): number[] {
  const given = stretches.filter(({ line }) => line !== undefined).slice(0, maxMoved);
  const ends: number[] = [];
  return stretches.map(({ frame, duration, line }) => {
    const end = frame + Math.max(1, duration);
    const isFree = (each: number) =>
      (ends[each] ?? 0) <= frame &&
      !given.some((other) => other.line === each && other.frame < end && other.frame + other.duration > frame);
    // Events without a duration open no new row: after a cut, one frame may have many of them.
    const count = duration < 1 ? Math.max(1, Math.min(maxLines, ends.length)) : maxLines;
    const all = Array.from({ length: count }, (_, each) => each);
    const chosen =
      line ?? all.find(isFree) ?? all.reduce((one, other) => ((ends[other] ?? 0) < (ends[one] ?? 0) ? other : one));
    ends[chosen] = Math.max(ends[chosen] ?? 0, end);
    return chosen;
  });
}

const voiceColor = hexToColor('#2b9d8f');
const otherColor = hexToColor('#7c8aa5');

/** The object's own colour, or a neutral one if it has none. */
function colorOf(record: AnyRecord): EngineColor {
  if (record.kind === 'stroke' || record.kind === 'fill' || record.kind === 'equation') return hexToColor(record.color);
  if (record.kind === 'shape') {
    const { fillColor, borderColor } = record;
    const isFilled = fillColor !== undefined && hexToColor(fillColor).alpha > 0;
    return hexToColor(isFilled ? fillColor : borderColor);
  }
  if (record.kind !== 'text') return otherColor;
  return hexToColor(record.backgroundColor ?? record.text.paragraphs[0]!.runs[0]!.look.color);
}
