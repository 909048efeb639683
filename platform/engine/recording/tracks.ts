import { Handle } from '../api/handle.ts';
import type { Notifications } from '../api/notifications.ts';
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
  /** True if another recording is shown now. */
  readonly resetScale: boolean;
  /** True if frames have moved, so that a selected range may have other content now. */
  readonly updateContentOffset: boolean;
  readonly scope: { readonly value: TracksUpdateScope };
}

/** The recording of the current slide as subtracks, as of the last update. */
export class Tracks extends Handle {
  readonly #project: Project;
  readonly #notifications: Notifications;
  readonly #waveforms: Waveforms;
  /** The recording that scripts were last notified of. */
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

  /** Empty for a subtrack without sound. Rejects if the sound can't be read. */
  async waveformFor(id: string): Promise<readonly number[]> {
    const subtrack = this.#audioSubtracks.find((each) => each.id === id);
    if (!subtrack || !this.#shown) return [];
    const { file, offset, duration } = subtrack.sound;
    const waveform = await this.#waveforms.load(file);
    const toValue = (frame: number) => Math.round((frame / this.#shown!.framesPerSecond) * valuesPerSecond);
    return waveform.slice(toValue(offset), toValue(offset + duration));
  }

  /** Moves each canvas subtrack at a frame one row up, and the topmost one to the bottom. */
  switchZPositionsAt(frame: number): boolean {
    const there = this.#canvasSubtracks.filter(({ visualRange: { offset, duration } }) => {
      return offset <= frame && frame <= offset + duration;
    });
    const lines = there.map(({ zPosition }) => zPosition).sort((one, other) => one - other);
    const next = (line: number) => lines[(lines.indexOf(line) + 1) % lines.length]!;
    return lines.length > 1 && this.#move(there.map((subtrack) => [subtrack, next(subtrack.zPosition)]));
  }

  /** Swaps the rows of two subtracks, given by their positions in the list. */
  switchCanvasZPositionsAt(one: number, other: number): boolean {
    return this.#switch(this.#canvasSubtracks[one], this.#canvasSubtracks[other]);
  }

  switchAudioZPositionsAt(one: number, other: number): boolean {
    return this.#switch(this.#audioSubtracks[one], this.#audioSubtracks[other]);
  }

  /** For the engine only: called when the board or the current slide may have changed. */
  refresh(): void {
    const { recording } = this;
    if (recording === this.#told) return;
    this.#told = recording;
    this.#notifications.send(NotificationDomain.Tracks, TracksNotification.TracksNeedUpdate);
  }

  /** The current slide's recording in its latest version. */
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
