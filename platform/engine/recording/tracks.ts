import { Handle } from '../door/handle.ts';
import type { Notifications } from '../door/notifications.ts';
import { valuesPerSecond } from '../media/waveform.ts';
import { NotificationDomain, TracksNotification } from '../notification-types.ts';
import type { Project } from '../project.ts';
import { type ObjectRecord, type RecordingRecord, recordingId } from '../records/index.ts';
import { type RecordingRate, TracksUpdateScope } from '../vocabulary.ts';
import type { FrameRange } from './clips.ts';
import { type AudioSubtrack, audioSubtracksOf, type CanvasSubtrack, canvasSubtracksOf } from './subtracks.ts';
import { timelineOf } from './timeline.ts';
import type { Waveforms } from './waveforms.ts';
import { moveTo } from './z-positions.ts';

export interface EngineRateMarker {
  readonly id: string;
  readonly frameRange: FrameRange;
  readonly rate: { readonly value: RecordingRate };
}

export interface TracksUpdate {
  /** Another recording is shown. */
  readonly resetScale: boolean;
  /** Frames have moved: a range that somebody chose may hold others now. */
  readonly updateContentOffset: boolean;
  readonly scope: { readonly value: TracksUpdateScope };
}

/** What the recording of the slide in view consists of, stretch by stretch, as it was at the last update. */
export class Tracks extends Handle {
  readonly #project: Project;
  readonly #notifications: Notifications;
  readonly #waveforms: Waveforms;
  /** The recording that scripts were last told of. */
  #told: RecordingRecord | undefined;
  #shown: RecordingRecord | undefined;
  #canvasSubtracks: readonly CanvasSubtrack[] = [];
  #audioSubtracks: readonly AudioSubtrack[] = [];

  constructor(project: Project, notifications: Notifications, waveforms: Waveforms) {
    super();
    this.#project = project;
    this.#notifications = notifications;
    this.#waveforms = waveforms;
  }

  get canvasSubtracks(): readonly CanvasSubtrack[] {
    return this.#canvasSubtracks;
  }

  get audioSubtracks(): readonly AudioSubtrack[] {
    return this.#audioSubtracks;
  }

  get rateMarkers(): readonly EngineRateMarker[] {
    const rates = this.#shown ? timelineOf(this.#shown).rates : [];
    return rates.map(({ source, frame, duration, rate }) => {
      return { id: `${source}`, frameRange: { offset: frame, duration }, rate: { value: rate } };
    });
  }

  get needsUpdate(): boolean {
    return this.recording !== this.#shown;
  }

  updateIfNeeded(): TracksUpdate {
    const before = this.#shown;
    const after = this.recording;
    const isOther = before?.id !== after?.id;
    if (before === after) {
      return { resetScale: false, updateContentOffset: false, scope: { value: TracksUpdateScope.None } };
    }
    this.#shown = after;
    this.#canvasSubtracks = after
      ? canvasSubtracksOf(after, (record) => this.#project.kinds.of(record as ObjectRecord)?.type)
      : [];
    this.#audioSubtracks = after ? audioSubtracksOf(after) : [];
    return {
      resetScale: isOther,
      updateContentOffset: before?.clips !== after?.clips,
      scope: { value: isOther ? TracksUpdateScope.Full : TracksUpdateScope.Partial },
    };
  }

  /** Empty for what isn't heard. Rejects where its sound can't be read. */
  async waveformFor(id: string): Promise<readonly number[]> {
    const subtrack = this.#audioSubtracks.find((each) => each.id === id);
    if (!subtrack || !this.#shown) return [];
    const { file, offset, duration } = subtrack.sound;
    const waveform = await this.#waveforms.load(file);
    const toValue = (frame: number) => Math.round((frame / this.#shown!.framesPerSecond) * valuesPerSecond);
    return waveform.slice(toValue(offset), toValue(offset + duration));
  }

  /** Of what lies at a frame of the canvas track, each goes one line up and the topmost goes to the bottom. */
  switchZPositionsAt(frame: number): boolean {
    const there = this.#canvasSubtracks.filter(({ visualRange: { offset, duration } }) => {
      return offset <= frame && frame <= offset + duration;
    });
    const lines = there.map(({ zPosition }) => zPosition).sort((one, other) => one - other);
    const next = (line: number) => lines[(lines.indexOf(line) + 1) % lines.length]!;
    return lines.length > 1 && this.#move(there.map((subtrack) => [subtrack, next(subtrack.zPosition)]));
  }

  /** The subtracks with these numbers in the list change lines. */
  switchCanvasZPositionsAt(one: number, other: number): boolean {
    return this.#switch(this.#canvasSubtracks[one], this.#canvasSubtracks[other]);
  }

  switchAudioZPositionsAt(one: number, other: number): boolean {
    return this.#switch(this.#audioSubtracks[one], this.#audioSubtracks[other]);
  }

  /** For the engine only: the board or its slide in view may be another one. */
  refresh(): void {
    const { recording } = this;
    if (recording === this.#told) return;
    this.#told = recording;
    this.#notifications.send(NotificationDomain.Tracks, TracksNotification.TracksNeedUpdate);
  }

  /** Of the slide in view, as it is now. */
  get recording(): RecordingRecord | undefined {
    const { document, slides } = this.#project;
    return document.record(recordingId(slides.currentId)) as RecordingRecord | undefined;
  }

  #switch(one: CanvasSubtrack | AudioSubtrack | undefined, other: CanvasSubtrack | AudioSubtrack | undefined): boolean {
    if (!one || !other || one === other) return false;
    return this.#move([
      [one, other.zPosition],
      [other, one.zPosition],
    ]);
  }

  #move(subtracks: readonly (readonly [CanvasSubtrack | AudioSubtrack, zPosition: number])[]): boolean {
    const { recording } = this;
    if (!recording) return false;
    return this.#project.run(subtracks.flatMap(([subtrack, line]) => moveTo(recording, subtrack, line)));
  }
}
