import type { Remover } from '#common';
import type { Effect } from '../document/document.ts';
import type { Project } from '../project.ts';
import type { Change, RecordedEvent, SlideRecord, Step } from '../records/index.ts';
import { eventParts } from './event-parts.ts';
import type { SlideRecords } from './recorded-slide.ts';
import { changesElsewhere, changesOn } from './slide-changes.ts';
import type { Take } from './take.ts';

/** The recording is written at least so often (milliseconds), so that a page that is killed loses no more of it. */
const interval = 1000;

interface RecorderOptions {
  readonly project: Project;
  /** The id of the recording. */
  readonly id: string;
  readonly take: Take;
  /** The frame at which it begins. */
  readonly first: number;
  /** The slide that the user works on, where that isn't the one that the board has. */
  worked(): SlideRecords | undefined;
  /** The recording has been written. */
  written(): void;
}

/** Writes down what happens on a slide, at once and frame by frame. None of it is the user's to take back. */
export class Recorder {
  readonly #options: RecorderOptions;
  readonly #began = performance.now();
  readonly #removers: Remover[];
  readonly #events: RecordedEvent[] = [];
  /** What is known of the slide itself. */
  #look: Pick<SlideRecord, 'background' | 'camera'> = {};
  #writtenAt = 0;
  #count = 0;

  constructor(options: RecorderOptions) {
    this.#options = options;
    const { project } = options;
    this.#look = lookOf(project);
    this.#removers = [
      project.document.subscribe((step, effects, isOwn) => this.#follow(step, effects, isOwn)),
      project.players?.subscribe((player) => this.add({ changes: [], player })) ?? (() => {}),
    ];
  }

  /** How many frames the recording has come up to. */
  get frame(): number {
    return this.frameAt(performance.now());
  }

  /** Of a time of `performance.now()`. */
  frameAt(time: number): number {
    const { first, framesPerSecond } = this.#options;
    return first + Math.max(0, Math.floor(((time - this.#began) * framesPerSecond) / 1000));
  }

  add(event: Omit<RecordedEvent, 'frame'>): void {
    this.#write([{ ...event, frame: this.frame }]);
  }

  /** Time has gone by. */
  tick(): void {
    if (performance.now() - this.#writtenAt >= interval) this.#write([]);
  }
}
