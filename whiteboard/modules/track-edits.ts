/*
 * Carries out edits of a recording's timeline by handing them to the engine's track editor.
 * Callers pass subtracks in the module's own form; most edits look up the engine's subtrack with
 * the same id and work on that. Methods for the current frame first collect the subtracks that
 * contain it, then ask or edit each. The SDK is held from initialize to destroy, for the
 * recording's position and the object being edited.
 */
import type { EngineSubtrack, FrameRange, TrackEditor } from '#platform/engine';
import { RecordingRate } from '#platform/engine';
import type { ProjectContext } from '../project-context.ts';
import type { WhiteboardSDK } from '../whiteboard-sdk.ts';
import { type ModuleOptions, moduleOf } from './domain-module.ts';
import { isFrameInSubtrack, type Subtrack, toEngineSubtrack } from './subtrack.ts';
import { type TracksState, trackFields } from './tracks-state.ts';

/**
 * No notification is tied to a field here; the table is empty.
 */
const TracksFields = moduleOf<ProjectContext, typeof trackFields>(trackFields, {});

/** Edits the recording. Each edit returns whether it changed anything. Without a project it returns false. */
export class TrackEdits extends TracksFields {
  #sdk: WhiteboardSDK | undefined;

  /**
   * True if at least one subtrack at the current frame, drawn or audio, can be split. Without an
   * editor nothing can.
   */
  get canSplitSubtracksAtCurrentFrame(): boolean {
    const frame = this.frame;
    return this.#engineSubtracksAt(frame).some((subtrack) => this.#editor?.canSplitSubtrack(subtrack, frame));
  }

  get canFadeInSubtracksAtCurrentFrame(): boolean {
    return this.#engineSubtracksAt(this.frame).some((subtrack) => this.#editor?.canFadeAudioInSubtrack(subtrack));
  }

  /**
   * Without a project the call has no effect and gives no sign of it.
   */
  setCanvasTrackLocked(isLocked: boolean): void {
    if (this.#editor) this.#editor.isCanvasTrackLocked = isLocked;
  }

  setAudioTrackLocked(isLocked: boolean): void {
    if (this.#editor) this.#editor.isAudioTrackLocked = isLocked;
  }

  deleteToTheEnd(): boolean {
    return this.#editor?.deleteToTheEnd() ?? false;
  }

  /** With `flag`, drawings from the range are deleted too. */
  canDelete(range: FrameRange, flag = false): boolean {
    return this.#editor?.canDelete(range, flag) ?? false;
  }

  deleteIn(range: FrameRange, flag = false): boolean {
    return this.#editor?.deleteIn(range, flag) ?? false;
  }

  /**
   * Without a selected range it returns false and doesn't call the engine.
   */
  deleteEditorSelectedRange(flag = false): boolean {
    const { range } = this.editorSelectedRange ?? {};
    return range !== undefined && this.deleteIn(range, flag);
  }

  /**
   * The engine expects the rate wrapped as { value }, here and in speedUp.
   */
  canSpeedUp(range: FrameRange, rate: RecordingRate = RecordingRate.Rate1): boolean {
    return this.#editor?.canSpeedUp(range, { value: rate }) ?? false;
  }

  speedUp(range: FrameRange, rate: RecordingRate = RecordingRate.Rate1): boolean {
    return this.#editor?.speedUp(range, { value: rate }) ?? false;
  }

  speedUpEditorSelectedRange(rate: RecordingRate = RecordingRate.Rate1): boolean {
    const { range } = this.editorSelectedRange ?? {};
    return range !== undefined && this.speedUp(range, rate);
  }

  canSmooth(range: FrameRange): boolean {
    return this.#editor?.canSmooth(range) ?? false;
  }

  smooth(range: FrameRange): boolean {
    return this.#editor?.smooth(range) ?? false;
  }

  smoothEditorSelectedRange(): boolean {
    const { range } = this.editorSelectedRange ?? {};
    return range !== undefined && this.smooth(range);
  }

  /**
   * Asks with an engine object built from the given values, without the lookup by id that #edit
   * does.
   */
  canDeleteSubtrack(subtrack: Subtrack): boolean {
    return this.#editor?.canDeleteSubtrack(toEngineSubtrack(subtrack)) ?? false;
  }

  /** Ends the editing of the subtrack's object first. */
  deleteSubtrack(subtrack: Subtrack): boolean {
    const { editor } = this.#sdk ?? {};
    // Only the object that belongs to this subtrack is deactivated; another active object stays as
    // it is. It happens before the deletion, whatever the result of that.
    if (editor?.activeObject?.uniqueId === subtrack.objectId) editor.deactivateCurrentObject();
    return this.#edit(subtrack, (own, trackEditor) => trackEditor.deleteSubtrack(own));
  }

  deleteEditorActiveSubtrack(): boolean {
    const { subtrack } = this.editorSelectedSubtrack ?? {};
    return subtrack !== undefined && this.deleteSubtrack(subtrack);
  }

  /**
   * A question, not an edit, but it uses #edit for the lookup, so a subtrack that the engine
   * doesn't have gives false.
   */
  canSplitSubtrack(subtrack: Subtrack, frame: number): boolean {
    return this.#edit(subtrack, (own, trackEditor) => trackEditor.canSplitSubtrack(own, frame));
  }

  splitSubtrack(subtrack: Subtrack, frame: number): boolean {
    return this.#edit(subtrack, (own, trackEditor) => trackEditor.splitSubtrack(own, frame));
  }

  splitEditorActiveSubtrackAtCurrentFrame(): boolean {
    const { subtrack } = this.editorSelectedSubtrack ?? {};
    return subtrack !== undefined && this.splitSubtrack(subtrack, this.frame);
  }

  canFadeAudioInSubtrack(subtrack: Subtrack): boolean {
    return this.#edit(subtrack, (own, trackEditor) => trackEditor.canFadeAudioInSubtrack(own));
  }

  fadeInSubtrack(subtrack: Subtrack): boolean {
    return this.#edit(subtrack, (own, trackEditor) => trackEditor.fadeInSubtrack(own));
  }

  fadeInEditorSelectedSubtrack(): boolean {
    const { subtrack } = this.editorSelectedSubtrack ?? {};
    return subtrack !== undefined && this.fadeInSubtrack(subtrack);
  }

  splitSubtracksAtCurrentFrame(): boolean {
    // Read once, so that the subtracks are found and split at the same frame.
    const frame = this.frame;
    return this.#editAll(this.#engineSubtracksAt(frame), (own, trackEditor) => trackEditor.splitSubtrack(own, frame));
  }

  fadeInSubtracksAtCurrentFrame(): boolean {
    // Passes only the audio subtracks, so drawings at this frame are left out.
    const audio = this.#engineSubtracksAt(this.frame, this.context?.tracks?.audioSubtracks);
    return this.#editAll(audio, (own, trackEditor) => trackEditor.fadeInSubtrack(own));
  }

  /** The arguments are passed on to the engine unchanged. */
  switchZPositionsAt(frame: number): boolean {
    return this.context?.tracks?.switchZPositionsAt(frame) ?? false;
  }

  switchCanvasZPositionsAt(one: number, other: number): boolean {
    return this.context?.tracks?.switchCanvasZPositionsAt(one, other) ?? false;
  }

  switchAudioZPositionsAt(one: number, other: number): boolean {
    return this.context?.tracks?.switchAudioZPositionsAt(one, other) ?? false;
  }

  doesSubtrackOverlapCurrentFrame(subtrack: Subtrack): boolean {
    return isFrameInSubtrack(subtrack, this.frame);
  }

  get #editor(): TrackEditor | undefined {
    return this.context?.trackEditor;
  }

  /** Undefined without a project. */
  protected get recording() {
    // Checks the context as well as the SDK, so no recording is given out once the project is
    // gone.
    return this.context && this.#sdk?.recording;
  }

  /**
   * Falls back to 0, the first frame, when there is no recording.
   */
  protected get frame(): number {
    return this.recording?.currentFrameIndex ?? 0;
  }

  /**
   * Looks through both kinds of subtrack unless a list is given. Both ends count: with offset 10
   * and duration 5, frames 10 to 15 match, so a subtrack that starts at 15 is found at frame 15
   * too. The result is a new array, which stays the same while edits change the engine's lists.
   */
  #engineSubtracksAt(frame: number, list?: readonly EngineSubtrack[]): readonly EngineSubtrack[] {
    const { canvasSubtracks = [], audioSubtracks = [] } = this.context?.tracks ?? {};
    return (list ?? [...canvasSubtracks, ...audioSubtracks]).filter((subtrack) => isFrameInSubtrack(subtrack, frame));
  }

  /** Returns false if the engine no longer has the subtrack. */
  #edit({ trackId }: Subtrack, edit: (own: EngineSubtrack, trackEditor: TrackEditor) => boolean): boolean {
    const { canvasSubtracks = [], audioSubtracks = [] } = this.context?.tracks ?? {};
    // The engine's editor gets its own object, found by id, and not a copy made from the caller's
    // values.
    const own = [...canvasSubtracks, ...audioSubtracks].find(({ id }) => id === trackId);
    return own !== undefined && this.#editor !== undefined && edit(own, this.#editor);
  }

  #editAll(
    subtracks: readonly EngineSubtrack[],
    edit: (own: EngineSubtrack, trackEditor: TrackEditor) => boolean,
  ): boolean {
    const trackEditor = this.#editor;
    // Uses filter and not some, which would stop at the first success. If three edits give false,
    // true and false, all three are tried and the result is true.
    return trackEditor !== undefined && subtracks.filter((subtrack) => edit(subtrack, trackEditor)).length > 0;
  }

  protected override initialize(options: ModuleOptions<ProjectContext, TracksState>): void {
    // Set before the base class starts, so that recording and frame can already use it.
    this.#sdk = options.sdk;
    super.initialize(options);
  }

  protected override destroy(): void {
    super.destroy();
    // Let go last, after the base class has finished with it.
    this.#sdk = undefined;
  }
}
