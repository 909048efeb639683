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

/** What happened on one slide, and what was said. Its id is `recordingId(slide)`, so a slide never has two. */
export interface RecordingRecord extends BoardRecord {
  readonly kind: 'recording';
  readonly slide: string;
  readonly framesPerSecond: number;
  readonly framesCount: number;
  /** What changed, each at its frame. Playing starts with an empty slide and runs them in turn. */
  readonly events: Entries<RecordedEvent>;
  readonly sounds: Entries<RecordedSound>;
  /** Stretches that play faster. */
  readonly rates: Entries<RecordedRate>;
}

export function recordingId(slide: string): string {
  return `recording-${slide}`;
}

/** What one hand did at once: a step of the board, or something with a player. */
export interface RecordedEvent {
  readonly frame: number;
  /** Over so many frames a line grows, or an object goes to its new place. Left out where it happened at once. */
  readonly duration?: number;
  readonly changes: readonly Change[];
  readonly player?: Playing;
}

export interface RecordedSound {
  readonly frame: number;
  readonly duration: number;
  readonly file: FileHash;
  /** Where in the file it begins, in frames. */
  readonly offset: number;
  /** From 0 to 1, at its first and its last frame. */
  readonly volume: readonly [start: number, end: number];
}

export interface RecordedRate {
  readonly frame: number;
  readonly duration: number;
  readonly rate: RecordingRate;
}
