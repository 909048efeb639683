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

const minScale = 0.01;
const maxScale = 2;

/** The lists are read once the engine has reported no change for this long. */
const updatePause = 100;
/** Seeking ends this long after the last step. */
const seekingPause = 200;

/** The subtracks of a recording on a timeline, the playhead, and the edits. */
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

  /** Keeps the waveforms that are already loaded. */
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
    // A waiting update belongs to an earlier edit, and would drop the new range.
    this.#updates.flush();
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
    this.store?.setState({ editorScale: clamp(scale, minScale, maxScale) });
  }

  updateEditorScaleFromDelta(factor: number): void {
    this.setEditorScale(this.editorScale * factor);
  }

  resetEditorScale(): void {
    this.store?.setState({ editorScale: defaultScale });
  }

  /** Moves the playhead. It may stand between two frames, but the recording only seeks whole ones. */
  setEditorFrameLocation(frame: number): void {
    const recording = this.recording;
    const last = Math.max(0, recording?.getMaxFrameIndexInRecordingLimit() ?? 0);
    const location = clamp(frame, 0, last);
    this.store?.setState({ editorFrameLocation: location });
    const whole = Math.floor(location);
    if (!recording || recording.state === RecordingStatus.Playing || whole === recording.currentFrameIndex) return;
    recording.seekToFrame(whole).catch((error) => console.error('The recording can’t be sought:', error));
  }

  /**
   * Seeks while the pointer drags the playhead. Until the drag rests for a moment, the playhead doesn't follow the
   * recording, which lags behind.
   */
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

  /** Updates the selected subtrack, which may have become shorter or been deleted. */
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
