import type { Size } from '#common';
import type { Playing } from '../media/players.ts';
import type { BackgroundPattern, BackgroundPatternLine, RecordingRate } from '../vocabulary.ts';
import type { BoardRecord, Color, Entries, FileHash } from './record.ts';
import type { Change } from './step.ts';

/** What is no object: the project itself, its slides, files and recordings. */

/** There is one in a board, under the id `projectId`. */
export interface ProjectRecord extends BoardRecord {
  readonly kind: 'project';
  readonly name: string;
  /** Of a slide, in its units. */
  readonly size: Size;
  readonly initialSize?: Size;
  readonly defaultBackground?: Background;
  /** What the page hides from everybody, and from those who aren't the host: names of `ProjectUIOptions`. */
  readonly primaryUIOptions?: readonly string[];
  readonly restrictedUIOptions?: readonly string[];
}

export const projectId = 'project';

export interface SlideRecord extends BoardRecord {
  readonly kind: 'slide';
  /** Slides stand by it, the lowest first. Fractions put a slide between two others. */
  readonly order: number;
  /** Without one it has the project's. */
  readonly background?: Background;
  /** The frame that a recording shows. Without one it shows the whole slide. */
  readonly camera?: CameraFrame;
}

export interface CameraFrame {
  readonly x: number;
  readonly y: number;
  readonly width: number;
  readonly height: number;
}

/** What lies under the objects of a slide. */
export interface Background {
  readonly color: Color;
  readonly pattern: BackgroundPattern;
  readonly patternColor: Color;
  readonly patternSecondaryColor?: Color;
  readonly patternStepX: number;
  readonly patternStepY: number;
  /** The pattern grows with the zoom. Otherwise it thins out or fills in by steps. */
  readonly scalesContinuously: boolean;
  readonly patternLine: BackgroundPatternLine;
  readonly gradient?: { readonly mode: number; readonly startColor: Color; readonly endColor: Color };
}

/** A file that objects of the board name by its hash, which is its id too. Its bytes lie apart. */
export interface FileRecord extends BoardRecord {
  readonly kind: 'file';
  readonly name: string;
  /** Its MIME type. */
  readonly type: string;
  readonly byteLength: number;
}

/**
 * What happened on one slide, and what was said. Its id is `recordingId(slide)`, so a slide never has two. Whatever was
 * recorded keeps its frame for good, its source frame: `clips` says what of it plays when, and is all that a cut changes.
 */
export interface RecordingRecord extends BoardRecord {
  readonly kind: 'recording';
  readonly slide: string;
  readonly framesPerSecond: number;
  /** What plays, in turn. */
  readonly clips: readonly RecordedClip[];
  /** What changed. Playing starts with an empty slide and runs them in turn; those of one frame by their keys. */
  readonly events: Entries<RecordedEvent>;
  /** What somebody changed of an event later, under its key. The event itself may be too large to be written again. */
  readonly timings?: Entries<RecordedTiming>;
  readonly sounds: Entries<RecordedSound>;
  /** What is being said just now, piece by piece, until it is one of the sounds. A page that was killed has lost nothing. */
  readonly speech?: Entries<SpokenPiece>;
}

export function recordingId(slide: string): string {
  return `recording-${slide}`;
}

/** A stretch of what was recorded, as it plays. */
export interface RecordedClip {
  /** Its first source frame. */
  readonly source: number;
  readonly duration: number;
  /** Its time is cut out: all that happened in it happens at once. */
  readonly isCut?: boolean;
  /** How fast the playhead goes through it. Left out where that is the usual pace. */
  readonly rate?: RecordingRate;
}

/** What one hand did at once: a step of the board, or something with a player. */
export interface RecordedEvent {
  readonly frame: number;
  /** Over so many frames a line grows, or an object goes to its new place. Left out where it happened at once. */
  readonly duration?: number;
  /** A record that comes back is put anew: what was removed before the recording began isn't known in it. */
  readonly changes: readonly Change[];
  /**
   * How objects went to their new places. Seven numbers for each moment: the frames since the event began, and a transform
   * as seen from where the hand left them.
   */
  readonly way?: readonly number[];
  /** For each corner of the way of a wipe, how many frames after the event began the eraser was there. */
  readonly pace?: readonly number[];
  readonly player?: Playing;
  /** No hand did it: it makes the slide what it was when somebody began to record. */
  readonly isGiven?: boolean;
}

/** When an event happens in place of its own frame. */
export interface RecordedTiming {
  readonly frame: number;
  readonly duration?: number;
  /** By the id of an object: what somebody made of its stretch of change that begins with this event. */
  readonly stretches?: Entries<RecordedStretch>;
}

export interface RecordedStretch {
  /** It begins here because somebody split a longer one. */
  readonly isSplit?: boolean;
  /** The line on which the track editor shows it. */
  readonly zPosition?: number;
}

export interface RecordedSound {
  readonly frame: number;
  readonly duration: number;
  readonly file: FileHash;
  /** Where in the file it begins, in frames. */
  readonly offset: number;
  /** Over so many frames from its beginning it comes up from silence. */
  readonly fadeIn?: number;
  /** The line on which the track editor shows it. */
  readonly zPosition?: number;
}

export interface SpokenPiece {
  /** The key that its sound will have. */
  readonly sound: string;
  /** The first source frame of that sound. */
  readonly frame: number;
  /** In Base64. */
  readonly data: string;
}
