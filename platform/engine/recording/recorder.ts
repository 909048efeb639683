import type { Remover } from '#common';
import type { Effect } from '../document/document.ts';
import { isSame } from '../observable-values.ts';
import type { Project } from '../project.ts';
import type { Change, RecordedEvent, SlideRecord, Step } from '../records/index.ts';
import { eventParts } from './event-parts.ts';
import type { SlideRecords } from './recorded-slide.ts';
import { changesElsewhere, changesOn } from './slide-changes.ts';
import type { Take } from './take.ts';

/** Maximum time between two writes, and so the most that is lost if the page is killed. */
const interval = 1000;

interface RecorderOptions {
  readonly project: Project;
  /** Id of the recording, which exists already. */
  readonly id: string;
  readonly take: Take;
  /** First frame of the new part. */
  readonly first: number;
  readonly framesPerSecond: number;
  /** The recorded state that the user changes, if that isn't the slide as it is on the board. */
  worked(): SlideRecords | undefined;
}

/** Records what happens on a slide while it happens. Undo doesn't revert any of it. */
export class Recorder {
  readonly #options: RecorderOptions;
  readonly #slide: string;
  readonly #began = performance.now();
  readonly #removers: readonly Remover[];
  #events: RecordedEvent[] = [];
  #look: SlideLook;
  #writtenAt = performance.now();
  /** Removals that were written already, and needn't be written again. */
  readonly #gone = new Set<string>();

  constructor(options: RecorderOptions) {
    const { project } = options;
    this.#options = options;
    this.#slide = project.slides.currentId;
    this.#look = lookOf(project, this.#slide);
    this.#removers = [
      project.document.subscribe((step, effects, isOwn) => this.#follow(step, effects, isOwn)),
      project.players?.subscribe((player) => this.add({ changes: [], player })) ?? (() => {}),
    ];
  }

  /** The current frame. */
  get frame(): number {
    return this.frameAt(performance.now());
  }

  /** Converts a time of `performance.now()` into a frame. */
  frameAt(time: number): number {
    const { first, framesPerSecond } = this.#options;
    return first + Math.max(0, Math.floor(((time - this.#began) * framesPerSecond) / 1000));
  }

  add(event: Omit<RecordedEvent, 'frame'>): void {
    this.#queue([{ ...event, frame: this.frame }]);
  }

  /** Must be called regularly while recording. */
  tick(): void {
    if (performance.now() - this.#writtenAt >= interval) this.write();
  }

  finish(): void {
    for (const remove of this.#removers) remove();
    this.write();
  }

  /** Adds all pending events to the recording. */
  write(): void {
    const { project, id, take } = this.#options;
    const events = this.#events.splice(0);
    this.#writtenAt = performance.now();
    project.runWithoutUndo([
      ...take.changesUntil(this.frame + 1).filter((change) => this.#isNew(change)),
      ...events.map((event): Change => {
        const value = { ...event, frame: take.sourceAt(event.frame) };
        return { type: 'entry', id, field: 'events', key: nextKey(), value };
      }),
    ]);
  }

  #queue(events: readonly RecordedEvent[]): void {
    if (events.length === 0) return;
    // Events of one task are written together when it ends, before anything is painted.
    if (this.#events.length === 0) queueMicrotask(() => this.#events.length > 0 && this.write());
    this.#events.push(...events);
  }

  #follow(step: Step, effects: readonly Effect[], isOwn: boolean): void {
    const { project, worked } = this.#options;
    const records = isOwn ? worked() : undefined;
    const changes = records
      ? changesElsewhere(this.#slide, step, records, (id) => project.document.record(id))
      : changesOn(this.#slide, effects);
    const look = lookOf(project, this.#slide);
    if (!isSame(look, this.#look)) changes.push(...changesOfLook(this.#slide, this.#look, look));
    this.#look = look;
    this.#queue(eventParts(changes, project.movement, performance.now(), (time) => this.frameAt(time)));
  }

  #isNew(change: Change): boolean {
    if (change.type !== 'entry' || change.value !== undefined) return true;
    const name = `${change.field}/${change.key}`;
    if (this.#gone.has(name)) return false;
    this.#gone.add(name);
    return true;
  }
}

/** The slide's own fields that are recorded. */
export type SlideLook = Pick<SlideRecord, 'background' | 'camera'>;

export function lookOf({ slides, document }: Project, slide: string): SlideLook {
  const camera = (document.record(slide) as SlideRecord | undefined)?.camera;
  return { background: slides.backgroundOf(slide), ...(camera && { camera }) };
}

function changesOfLook(id: string, before: SlideLook, after: SlideLook): Change[] {
  return (['background', 'camera'] as const)
    .filter((field) => !isSame(before[field], after[field]))
    .map((field) => ({ type: 'set', id, field, ...(after[field] && { value: after[field] }) }));
}

let lastTime = 0;

/**
 * Returns a key that sorts after all earlier ones, because events of the same frame are applied in the order of their
 * keys.
 */
function nextKey(): string {
  lastTime = Math.max(Date.now(), lastTime + 1);
  return `${lastTime.toString(36).padStart(9, '0')}-${crypto.randomUUID().slice(0, 8)}`;
}
