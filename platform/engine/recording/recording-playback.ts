import type { Playing } from '../media/players.ts';
import { isSame } from '../observable-values.ts';
import type { Project } from '../project.ts';
import type { CameraFrame, RecordingRecord, StrokeRecord } from '../records/index.ts';
import type { View } from '../render/view.ts';
import { zoomToFit } from '../zooming.ts';
import { PlaybackFrame } from './playback-frame.ts';
import { paceAt } from './playhead.ts';
import { RecordedSlide } from './recorded-slide.ts';
import { type Timeline, timelineOf } from './timeline.ts';
import { VoicePlayer } from './voice/voice-player.ts';

/** How the playhead moves: it plays, the user drags it, or it stands still. */
export interface Going {
  readonly isPlaying: boolean;
  readonly isSought: boolean;
  readonly rate: number;
}

/** Shows a recording on the canvas, with its voices, videos and camera. Doesn't change the board. */
export class RecordingPlayback {
  readonly moment: PlaybackFrame;
  readonly #project: Project;
  readonly #slide: string;
  readonly #voices: VoicePlayer;
  #timeline: Timeline;
  #recorded: RecordedSlide;
  /** The user's view before the recording's camera changed it. */
  #view: View | undefined;
  #camera: CameraFrame | undefined;
  /** The sounds and videos that the user had open. */
  readonly #players: readonly Playing[];

  constructor(project: Project, recording: RecordingRecord, frame: number) {
    this.#project = project;
    this.#slide = recording.slide;
    this.#timeline = timelineOf(recording);
    this.#recorded = recordedSlide(project, recording);
    this.#voices = new VoicePlayer(project.files, (error) => console.warn('A voice can’t be played:', error));
    this.#players = project.players?.current() ?? [];
    project.selection.deselectAll();
    this.moment = new PlaybackFrame(project, this.#slide, this.#recorded.at(frame));
  }

  get timeline(): Timeline {
    return this.#timeline;
  }

  /** Continues with a changed recording. */
  follow(recording: RecordingRecord): void {
    this.#timeline = timelineOf(recording);
    this.#recorded = recordedSlide(this.#project, recording);
  }

  show(frame: number, { isPlaying, isSought, rate }: Going): void {
    const { players } = this.#project;
    const pace = paceAt(this.#timeline, frame, rate);
    this.moment.become(this.#recorded.at(frame));
    if (isPlaying) this.#voices.follow(this.#timeline, frame, pace);
    else this.#voices.pause();
    const playing = this.#recorded.playersAt(frame, this.moment.records);
    players?.show(isPlaying ? playing : playing.map(atRest), pace);
    this.#look(isPlaying || isSought || this.#project.settings.get('showCameraDuringPause'));
  }

  /** Ends playback and shows the live slide again. */
  end(): void {
    const { players } = this.#project;
    this.#voices.destroy();
    this.#look(false);
    this.#project.show(undefined);
    players?.show(this.#players.map(atRest));
    players?.show(undefined);
  }

  #look(isThroughCamera: boolean): void {
    const camera = isThroughCamera ? this.moment.camera : undefined;
    if (isSame(camera, this.#camera)) return;
    this.#camera = camera;
    if (camera) {
      this.#view ??= this.#project.board.view;
      const { x, y, width, height } = camera;
      zoomToFit(this.#project, { left: x, top: y, right: x + width, bottom: y + height });
    } else if (this.#view) {
      this.#project.views.restore(this.#slide, this.#view);
      this.#view = undefined;
    }
  }
}

function atRest(player: Playing): Playing {
  return { ...player, isPlaying: false };
}

function recordedSlide({ kinds, document, settings }: Project, recording: RecordingRecord): RecordedSlide {
  const keepsStates = !settings.get('dropSavedDrawingSnapshots') && !settings.get('dropSavedEraserSnapshots');
  return new RecordedSlide(recording.slide, timelineOf(recording), kinds, {
    keepsStates,
    samplesOf: (id) => (document.record(id) as StrokeRecord | undefined)?.samples,
  });
}
