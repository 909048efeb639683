import { clamp, Debouncer } from '#common';
import {
  EditorNotification,
  type EngineNotification,
  NotificationDomain,
  RecordingNotification,
  RecordingStatus,
  TracksNotification,
  TracksUpdateScope,
} from '#platform/engine';
import type { ProjectContext } from '../project-context.ts';
import type { ModuleOptions } from './domain-module.ts';
import { type Subtrack, toSubtracks } from './subtrack.ts';
import { TrackEdits } from './track-edits.ts';
import { defaultScale, type EditorSelectedSubtrack, type TracksState } from './tracks-state.ts';

export * from './tracks-state.ts';

const smallestScale = 0.01;
const largestScale = 2;

/** The engine tells of each change; the lists are fetched once it has been still for so long (milliseconds). */
const updatePause = 100;
/** Whoever seeks has found the place after so long without another one (milliseconds). */
const seekingPause = 200;

/** The stretches of a recording on a line of time, the playhead there, and whatever can be done to them. */
export class TracksModule extends TrackEdits {
  readonly #updates = new Debouncer(updatePause);
  readonly #seeks = new Debouncer(seekingPause);
  #isSeeking = false;
  #hasUpdated = false;

  override get internal() {
    return {
      ...super.internal,
      syncEditorFrameFromRecording: () => this.#syncFrame(),
      updateEditorTracksIfNeeded: () => this.updateEditorTracksIfNeeded(),
      updateEditorSelection: () => this.#updateSelection(),
    };
  }

  /** Each keeps the waveform that was fetched for it. */
  override get audioSubtracks(): readonly Subtrack[] {
    const known = new Map(
      this.store?.getState().audioSubtracks.map(({ trackId, audioWaveformData }) => [trackId, audioWaveformData]),
    );
    return toSubtracks(this.context?.tracks?.audioSubtracks, true).map((subtrack) => {
      const audioWaveformData = known.get(subtrack.trackId);
      return audioWaveformData?.length ? { ...subtrack, audioWaveformData } : subtrack;
    });
  }

  async waveformFor(trackId: string): Promise<readonly number[]> {
    return (await this.context?.tracks?.waveformFor(trackId)) ?? [];
  }

  frameIndexFromProgressPosition(progress: number): number {
    return Math.round(progress * (this.recording?.framesCount ?? 0));
  }

  toggleEditorSelection(): void {
    if (this.editorSelectedRange) this.clearEditorSelection();
    else this.startEditorSelection();
  }

  startEditorSelection(): void {
    const frame = this.frame;
    this.store?.setState({
      editorSelectedRange: { startFrame: frame, endFrame: frame },
      editorSelectedSubtrack: undefined,
    });
  }

  clearEditorSelection(): void {
    this.store?.setState({ editorSelectedRange: undefined });
  }

  setEditorSelectedSubtrack(subtrack?: Subtrack): void {
    if (!subtrack) {
      this.store?.setState({ editorSelectedSubtrack: undefined });
      return;
    }
    this.store?.setState({
      editorSelectedRange: undefined,
      editorSelectedSubtrack: {
        subtrack,
        canDelete: this.canDeleteSubtrack(subtrack),
        canFadeAudioIn: subtrack.isAudio && this.canFadeAudioInSubtrack(subtrack),
        ...this.#placeOf(subtrack),
      },
    });
  }

  setEditorScale(scale: number): void {
    this.store?.setState({ editorScale: clamp(scale, smallestScale, largestScale) });
  }

  updateEditorScaleFromDelta(factor: number): void {
    this.setEditorScale(this.editorScale * factor);
  }

  resetEditorScale(): void {
    this.store?.setState({ editorScale: defaultScale });
  }

  /** It may lie between two frames. The recording only gets whole ones. */
  setEditorFrameLocation(frame: number): void {
    const recording = this.recording;
    const last = Math.max(0, recording?.getMaxFrameIndexInRecordingLimit() ?? 0);
    const location = clamp(frame, 0, last);
    this.store?.setState({ editorFrameLocation: location });
    const whole = Math.floor(location);
    if (!recording || recording.state === RecordingStatus.Playing || whole === recording.currentFrameIndex) return;
    recording.seekToFrame(whole).catch((error) => console.error('The recording can’t be sought:', error));
  }

  /** The playhead follows the hand until it has been still for a moment, and not the recording that comes after. */
  seekEditorToFrameLocation(frame: number | undefined): void {
    if (frame === undefined || !this.store) return;
    if (!this.#isSeeking) {
      this.#isSeeking = true;
      this.recording?.startSeeking();
    }
    this.#seeks.processEvent(() => this.#endSeeking());
    this.setEditorFrameLocation(frame);
  }

  setUpdateEditorTracksOnChange(isOn: boolean): void {
    this.store?.setState({ updateEditorTracksOnChange: isOn });
    if (!isOn) return;
    this.#syncFrame();
    this.updateEditorTracksIfNeeded();
  }

  updateEditorTracksIfNeeded(): void {
    this.#updates.processEvent(() => this.#update());
  }

  protected override initialize(options: ModuleOptions<ProjectContext, TracksState>): void {
    this.#hasUpdated = false;
    super.initialize(options);
  }

  protected override destroy(): void {
    this.#seeks.cancel();
    this.#updates.cancel();
    this.#isSeeking = false;
    super.destroy();
  }

  protected override notify({ domain, type }: EngineNotification): void {
    if (domain.value === NotificationDomain.Recording) {
      if (type === RecordingNotification.DidChangeCurrentFrameIndex) this.#syncFrame();
    } else if (domain.value === NotificationDomain.Editor) {
      if (type === EditorNotification.DidRestoreModeAndSelectionStateAfterSuspend) this.#updateSelection();
    } else if (domain.value === NotificationDomain.Tracks) {
      if (type === TracksNotification.TracksNeedUpdate) this.#needUpdate();
      else if (type === TracksNotification.DidChangeTrackEditorActionsState) this.#takeActions();
    }
  }

  #placeOf(subtrack: Subtrack): Pick<EditorSelectedSubtrack, 'overlapsCurrentFrame' | 'canSplit'> {
    const overlapsCurrentFrame = this.doesSubtrackOverlapCurrentFrame(subtrack);
    return { overlapsCurrentFrame, canSplit: overlapsCurrentFrame && this.canSplitSubtrack(subtrack, this.frame) };
  }

  #endSeeking(): void {
    this.#isSeeking = false;
    this.recording?.endSeeking();
    this.#updateSelection();
    const selected = this.editorSelectedSubtrack;
    if (!selected) return;
    this.store?.setState({ editorSelectedSubtrack: { ...selected, ...this.#placeOf(selected.subtrack) } });
  }

  #syncFrame(): void {
    if (this.#isSeeking) return;
    this.store?.setState({ editorFrameLocation: this.frame, ...this.#actionsAtFrame });
  }

  get #actionsAtFrame(): Pick<TracksState, 'canSplitSubtracks' | 'canFadeInSubtracks'> {
    return {
      canSplitSubtracks: this.canSplitSubtracksAtCurrentFrame,
      canFadeInSubtracks: this.canFadeInSubtracksAtCurrentFrame,
    };
  }

  #updateSelection(): void {
    const selected = this.editorSelectedRange;
    if (!selected) return;
    const endFrame = this.editorFrameLocation;
    const { startFrame = endFrame } = selected;
    const range = { offset: Math.min(startFrame, endFrame), duration: Math.abs(endFrame - startFrame) };
    this.store?.setState({
      editorSelectedRange: {
        startFrame,
        endFrame,
        range,
        canDelete: this.canDelete(range),
        canSmooth: this.canSmooth(range),
        canSpeedUp: this.canSpeedUp(range),
      },
    });
  }

  #takeActions(): void {
    this.refresh(['canEdit', 'needsUpdate', 'isCanvasTrackLocked', 'isAudioTrackLocked', 'canDeleteToTheEnd']);
    this.store?.setState(this.#actionsAtFrame);
    this.#updateSelection();
  }

  #needUpdate(): void {
    if (!this.#hasUpdated) {
      this.#hasUpdated = true;
      this.#syncFrame();
      this.updateEditorTracksIfNeeded();
    } else if (this.updateEditorTracksOnChange) this.updateEditorTracksIfNeeded();
    else this.refresh(['needsUpdate']);
  }

  #update(): void {
    const update = this.context?.tracks?.updateIfNeeded();
    if (update?.resetScale) this.resetEditorScale();
    if (update?.updateContentOffset) {
      this.clearEditorSelection();
      this.setEditorSelectedSubtrack();
      this.#syncFrame();
    }
    if (!update || update.scope.value === TracksUpdateScope.None) this.refresh(['needsUpdate']);
    else {
      this.refresh(['needsUpdate', 'canvasSubtracks', 'audioSubtracks', 'rateMarkers']);
      this.#renewSelectedSubtrack();
    }
    this.#loadWaveforms();
  }

  /** What was selected may be shorter now, or gone. */
  #renewSelectedSubtrack(): void {
    const { subtrack } = this.editorSelectedSubtrack ?? {};
    const { canvasSubtracks = [], audioSubtracks = [] } = this.store?.getState() ?? {};
    const all = [...canvasSubtracks, ...audioSubtracks];
    if (subtrack) this.setEditorSelectedSubtrack(all.find(({ trackId }) => trackId === subtrack.trackId));
  }

  #loadWaveforms(): void {
    for (const { trackId, audioWaveformData } of this.store?.getState().audioSubtracks ?? []) {
      if (audioWaveformData) continue;
      this.waveformFor(trackId).then(
        (data) => this.#takeWaveform(trackId, data),
        (error) => console.error('The waveform of a recording can’t be drawn:', error),
      );
    }
  }

  #takeWaveform(trackId: string, audioWaveformData: readonly number[]): void {
    const { audioSubtracks = [] } = this.store?.getState() ?? {};
    if (!audioSubtracks.some((subtrack) => subtrack.trackId === trackId)) return;
    this.store?.setState({
      audioSubtracks: audioSubtracks.map((subtrack) =>
        subtrack.trackId === trackId ? { ...subtrack, audioWaveformData } : subtrack,
      ),
    });
  }
}
