/*
 * Copies the engine's recording into a store of plain values and passes commands on to the engine.
 * Engine notifications enter through `notify`, which updates just the fields concerned; a new
 * frame index or frame count is then checked against the limit, which can pause, stop or move the
 * playhead and tells the host. Most getters ask the engine directly, whereas the limit and the
 * microphone values live in the store alone. Without a context the commands do nothing and the
 * getters return defaults.
 */
import {
  NotificationDomain as Domain,
  type EngineNotification,
  type Recording,
  RecordingMode,
  RecordingRate,
  RecordingStatus,
  SlidesNotification,
  RecordingNotification as Type,
} from '#platform/engine';
import type { ProjectContext } from '../project-context.ts';
import type { WhiteboardNotification } from '../whiteboard-sdk.ts';
import { DomainModule, type ModuleOptions } from './domain-module.ts';

/** What is possible now. */
export interface RecordingActions {
  canStartRecording: boolean;
  canStopRecording: boolean;
  canPlay: boolean;
  canPause: boolean;
  canSeek: boolean;
  canSeekToStart: boolean;
  canSeekToEnd: boolean;
  canSetMode: boolean;
  canSetRate: boolean;
}

/**
 * `status` and the four flags from `isPaused` to `isSeeking` describe one value and have to change
 * together, which is why they are written through `flagsOf`.
 */
export interface RecordingState extends RecordingActions {
  framesCount: number;
  /**
   * True from two frames on, so a single frame doesn't count as a recording.
   */
  hasRecording: boolean;
  status: RecordingStatus;
  isPaused: boolean;
  isRecording: boolean;
  isPlaying: boolean;
  isSeeking: boolean;
  currentFrameIndex: number;
  /** From 0 to 1. */
  currentProgress: number;
  frameDurationInSeconds: number;
  framesPerSecond: number;
  rate: RecordingRate;
  mode: RecordingMode;
  isMuted: boolean;
  /**
   * Refreshed about once a second, so it can lag behind `currentFrameIndex`. The method of the
   * same name asks the engine at once.
   */
  currentTimeInSeconds: number;
  durationInSeconds: number;
  framesCountInProject: number;
  /** The engine doesn't know this field and the next two. */
  isUserSpeaking: boolean;
  /** From 0 to 1. */
  microphoneVolume: number;
  /**
   * Equals `noLimit` until the host sets a limit.
   */
  recordingLimitInSeconds: number;
}

/**
 * Finite on purpose of the arithmetic: multiplied by a frame rate of 0 it gives 0, where Infinity
 * would give NaN. `#hasLimit` compares with exactly this value.
 */
const noLimit = Number.MAX_SAFE_INTEGER;

/**
 * `actionsState` hands out this same object whenever there is no recording, so it must not be
 * changed.
 */
const noActions: RecordingActions = {
  canStartRecording: false,
  canStopRecording: false,
  canPlay: false,
  canPause: false,
  canSeek: false,
  canSeekToStart: false,
  canSeekToEnd: false,
  canSetMode: false,
  canSetRate: false,
};

/**
 * `flagsOf` can be called here, although it stands at the end, because function declarations are
 * hoisted. `noLimit` and `noActions` are constants and must stay above.
 */
export const defaultRecordingState: Readonly<RecordingState> = Object.freeze({
  framesCount: 0,
  hasRecording: false,
  ...flagsOf(RecordingStatus.Pause),
  currentFrameIndex: 0,
  currentProgress: 0,
  frameDurationInSeconds: 0,
  framesPerSecond: 0,
  rate: RecordingRate.Rate1,
  mode: RecordingMode.Mix,
  isMuted: false,
  currentTimeInSeconds: 0,
  durationInSeconds: 0,
  framesCountInProject: 0,
  isUserSpeaking: false,
  microphoneVolume: 0,
  recordingLimitInSeconds: noLimit,
  ...noActions,
});

/** Records what happens on a slide, with the voice, and plays it. The host can limit the length. */
export class RecordingModule extends DomainModule<ProjectContext, RecordingState> {
  protected readonly defaults = defaultRecordingState;
  /**
   * Empty because `notify` is overridden without calling the base method and picks the fields by
   * hand.
   */
  protected readonly refreshes = {};
  /**
   * Set in `initialize` and dropped in `destroy`. Outside that time `#tellLimit` does nothing.
   */
  #onNotification: ((notification: WhiteboardNotification) => void) | undefined;

  /**
   * Adds the two limit checks to the base entries, so that they can also be run without a
   * notification. The arrow functions keep `this` when they are passed around.
   */
  override get internal() {
    return {
      ...super.internal,
      validateRecordingPositionForLimit: (frame: number) => this.#checkPosition(frame),
      validateRecordingLengthForLimit: (count: number) => this.#checkLength(count),
    };
  }

  get framesCount(): number {
    return this.#recording?.framesCount ?? 0;
  }

  get currentFrameIndex(): number {
    return this.#recording?.currentFrameIndex ?? 0;
  }

  get currentProgress(): number {
    return this.#recording?.currentProgress ?? 0;
  }

  get frameDurationInSeconds(): number {
    return this.#recording?.frameDurationInSeconds ?? 0;
  }

  get framesPerSecond(): number {
    return this.#recording?.framesPerSecond ?? 0;
  }

  /**
   * The engine wraps its enum values in objects with a `value`. The getters unwrap them, and
   * `setMode` and `setRate` wrap them again.
   */
  get state(): RecordingStatus {
    return this.#recording?.state.value ?? RecordingStatus.Pause;
  }

  get rate(): RecordingRate {
    return this.#recording?.rate.value ?? RecordingRate.Rate1;
  }

  get mode(): RecordingMode {
    return this.#recording?.mode.value ?? RecordingMode.Mix;
  }

  get isMuted(): boolean {
    return this.#recording?.isMuted ?? false;
  }

  get isUserSpeaking(): boolean {
    return this.#state.isUserSpeaking;
  }

  get microphoneVolume(): number {
    return this.#state.microphoneVolume;
  }

  get recordingLimitInSeconds(): number {
    return this.#state.recordingLimitInSeconds;
  }

  /**
   * Frames 0 and 1 both count as the start. The end is the last frame or the limit, whichever
   * comes first: with 300 frames at 30 per second and a limit of 8 seconds, `canSeekToEnd` turns
   * false at frame 240, not at 299.
   */
  get actionsState(): RecordingActions {
    const recording = this.#recording;
    if (!recording) return noActions;
    const { canSeek, framesCount, currentFrameIndex, framesPerSecond } = recording;
    const isBeforeEnd = currentFrameIndex < framesCount - 1;
    return {
      canStartRecording: recording.canStartRecording,
      canStopRecording: recording.canStopRecording,
      canPlay: recording.canPlay,
      canPause: recording.canPause,
      canSeek,
      canSeekToStart: canSeek && currentFrameIndex > 1,
      canSeekToEnd: canSeek && isBeforeEnd && currentFrameIndex < this.recordingLimitInSeconds * framesPerSecond,
      canSetMode: recording.canSetMode,
      canSetRate: recording.canSetRate,
    };
  }

  setMode(mode: RecordingMode): boolean {
    return this.#recording?.setMode({ value: mode }) ?? false;
  }

  /** Always returns false, even if the rate has changed. */
  setRate(rate: RecordingRate): boolean {
    if (this.#recording) this.#recording.rate = { value: rate };
    return false;
  }

  /** Starts recording. If the limit is already reached, it only tells the host. */
  async startRecording(): Promise<void> {
    const recording = this.#recording;
    if (!recording) return;
    const { mode, framesCount, currentFrameIndex } = this.#state;
    // Insert mode is measured by the whole length, the other modes by the playhead. With a limit
    // of 300 frames, 300 frames recorded and the playhead at 100, inserting is refused but the
    // other modes may start.
    const isWithin = (mode === RecordingMode.Insert ? framesCount : currentFrameIndex) < this.#limitInFrames;
    if (isWithin) await recording.startRecording();
    else this.#tellLimit();
  }

  async stopRecording(): Promise<void> {
    await this.#recording?.stopRecording();
  }

  async play(): Promise<void> {
    const recording = this.#recording;
    if (!recording) return;
    const { currentFrameIndex, canSeek } = this.#state;
    // Playing from the limit would let `#checkPosition` pause again at once, so the playhead goes
    // back first, and the seek is awaited before playing. If seeking isn't possible, it plays from
    // where it is.
    if (currentFrameIndex >= this.#limitInFrames && canSeek) await this.seekToStart();
    await recording.play();
  }

  async pause(): Promise<void> {
    await this.#recording?.pause();
  }

  startSeeking(): void {
    this.#recording?.startSeeking();
  }

  endSeeking(): void {
    this.#recording?.endSeeking();
  }

  async seekToProgress(progress: number): Promise<void> {
    await this.#recording?.seekToProgress(progress);
  }

  /**
   * The limit isn't applied here. It takes effect when the engine reports the new frame and
   * `#checkPosition` runs.
   */
  async seekToFrame(index: number): Promise<void> {
    await this.#recording?.seekToFrame(index);
  }

  async seekToStart(): Promise<void> {
    await this.seekToProgress(0);
  }

  /** Seeks to the end, or to the limit if that comes first. */
  async seekToEnd(): Promise<void> {
    await this.seekToProgress(this.getMaxProgressInRecordingLimit());
  }

  async mute(): Promise<void> {
    await this.#recording?.mute();
  }

  async unmute(): Promise<void> {
    await this.#recording?.unmute();
  }

  /**
   * Ignored while muted, so that a late reading can't overwrite the 0 that `notify` sets when the
   * mute state changes. `setUserSpeaking` follows the same rule.
   */
  setMicrophoneVolume(microphoneVolume: number): void {
    if (!this.#state.isMuted) this.store?.setState({ microphoneVolume });
  }

  setUserSpeaking(isUserSpeaking: boolean): void {
    if (!this.#state.isMuted) this.store?.setState({ isUserSpeaking });
  }

  currentTimeInSeconds(): number {
    return this.#recording?.currentTimeInSeconds() ?? 0;
  }

  durationInSeconds(): number {
    return this.#recording?.durationInSeconds() ?? 0;
  }

  framesCountInProject(): number {
    return this.#recording?.framesCountInProject() ?? 0;
  }

  /**
   * Without frames the result is 0 instead of a division by zero. Frame 25 of 100 gives 0.25, and
   * the last index, 99, gives 0.99.
   */
  frameToProgress(index: number): number {
    return this.framesCount > 0 ? index / this.framesCount : 0;
  }

  /**
   * Rounding undoes the small errors of the division in `frameToProgress`. A progress of 1 gives
   * the frame count itself, not the last index.
   */
  progressToFrame(progress: number): number {
    return Math.round(progress * this.framesCount);
  }

  /**
   * Frame 50 of 200 in a recording of 10 seconds is at 0.25 * 10 = 2.5 seconds.
   */
  frameToTimeInSeconds(index: number): number {
    return this.frameToProgress(index) * this.durationInSeconds();
  }

  /**
   * Without a recording the call has no effect and the limit isn't remembered.
   */
  setRecordingLimitInSeconds(seconds: number): void {
    const recording = this.#recording;
    if (!recording) return;
    // Has to come before the next line, which reads the new limit from the store. With 300 frames
    // at 30 per second and a new limit of 5 seconds, `last` is 150: a playhead at 200 moves there,
    // but one at 299 is live and stays.
    this.store?.setState({ recordingLimitInSeconds: seconds });
    const last = this.getMaxFrameIndexInRecordingLimit();
    if (recording.currentFrameIndex > last && !this.#isLive) void this.#seek(recording, last);
  }

  /** 0 if nothing is recorded yet. */
  getMaxFrameIndexInRecordingLimit(): number {
    // With no frames the inner minimum is -1, which the outer maximum lifts to 0.
    return Math.max(0, Math.min(this.#limitInFrames, this.#state.framesCount - 1));
  }

  /**
   * A limit of 5 seconds in a recording of 20 gives 0.25, and a limit of 60 is cut to 1. A
   * duration of 0 gives 1, which avoids dividing by zero.
   */
  getMaxProgressInRecordingLimit(): number {
    const { recordingLimitInSeconds, durationInSeconds } = this.#state;
    return durationInSeconds > 0 ? Math.min(recordingLimitInSeconds / durationInSeconds, 1) : 1;
  }

  protected override initialize(options: ModuleOptions<ProjectContext, RecordingState>): void {
    // Stored before the base class starts, so that a limit reached during the start can already be
    // told.
    this.#onNotification = options.sdk.options.onNotification;
    super.initialize(options);
  }

  protected override destroy(): void {
    super.destroy();
    // An `#endAtLimit` that is still waiting finds no callback afterwards and stays silent.
    this.#onNotification = undefined;
  }

  /**
   * Builds the whole state anew from the engine. The microphone values and the limit come from the
   * store itself, so that rebuilding doesn't lose them.
   */
  protected snapshot(): RecordingState {
    return {
      framesCount: this.framesCount,
      hasRecording: this.framesCount > 1,
      ...flagsOf(this.state),
      currentFrameIndex: this.currentFrameIndex,
      currentProgress: this.currentProgress,
      frameDurationInSeconds: this.frameDurationInSeconds,
      framesPerSecond: this.framesPerSecond,
      rate: this.rate,
      mode: this.mode,
      isMuted: this.isMuted,
      currentTimeInSeconds: this.currentTimeInSeconds(),
      durationInSeconds: this.durationInSeconds(),
      framesCountInProject: this.framesCountInProject(),
      isUserSpeaking: this.isUserSpeaking,
      microphoneVolume: this.microphoneVolume,
      recordingLimitInSeconds: this.recordingLimitInSeconds,
      ...this.actionsState,
    };
  }

  protected override notify({ domain, type }: EngineNotification): void {
    // Stands before the return below because it belongs to another domain. The actions are read
    // again for the slide that is now current.
    if (domain.value === Domain.Slides && type === SlidesNotification.DidChangeCurrentSlideIndex) this.#takeActions();
    if (domain.value !== Domain.Recording) return;
    if (type === Type.DidChangeFramesCount) this.#takeFramesCount();
    if (type === Type.DidChangeCurrentFrameIndex) this.#takeCurrentFrame();
    if (type === Type.DidChangeRate) this.store?.setState({ rate: this.rate });
    if (type === Type.DidChangeState) this.store?.setState(flagsOf(this.state));
    if (type === Type.DidChangeMode) this.store?.setState({ mode: this.mode });
    if (type === Type.DidChangeMode || type === Type.DidChangeActionsState) this.#takeActions();
    if (type === Type.DidChangeIsMuted) {
      // Clears both microphone values on muting and unmuting. Their setters do nothing while
      // muted, so the last volume would otherwise stay on display.
      this.store?.setState({ isMuted: this.isMuted, isUserSpeaking: false, microphoneVolume: 0 });
    }
  }

  get #recording(): Recording | undefined {
    return this.context?.recording;
  }

  get #state(): Readonly<RecordingState> {
    return this.store?.getState() ?? defaultRecordingState;
  }

  /** At the last frame the canvas shows the slide as it is now. Seeking away from it would hide what she draws. */
  get #isLive(): boolean {
    // With no frames this compares 0 with -1, so an empty recording is live too.
    return this.currentFrameIndex >= this.framesCount - 1;
  }

  /**
   * 10 seconds at 30 frames per second give 300. The result can be a fraction, and it is 0 as long
   * as the store has no frame rate.
   */
  get #limitInFrames(): number {
    const { recordingLimitInSeconds, framesPerSecond } = this.#state;
    return recordingLimitInSeconds * framesPerSecond;
  }

  /**
   * The checks need this test because `noLimit` times a frame rate of 0 is 0 frames, a limit that
   * any count would reach.
   */
  get #hasLimit(): boolean {
    return this.#state.recordingLimitInSeconds !== noLimit;
  }

  /** On a shared board only the host is limited, because the others see what she plays. */
  get #mayAct(): boolean {
    const { collaboration } = this.context ?? {};
    return !collaboration?.isOn || collaboration.isHost;
  }

  #takeActions(): void {
    this.store?.setState(this.actionsState);
  }

  /** Reads the time only once a second. */
  #takeCurrentFrame(): void {
    const { currentFrameIndex, currentProgress } = this;
    const { currentTimeInSeconds, framesPerSecond } = this.#state;
    // At 30 frames per second, frame 95 is in second 3, so a stored 3 is kept, while frame 120
    // makes it ask the engine. With a frame rate of 0 the comparison fails and the engine is
    // asked.
    const isSame = Math.floor(currentFrameIndex / framesPerSecond) === currentTimeInSeconds;
    this.store?.setState({
      currentFrameIndex,
      currentTimeInSeconds: isSame ? currentTimeInSeconds : this.currentTimeInSeconds(),
      currentProgress,
    });
    // Comes after the update, so that the store already has this frame when the limit pauses or
    // stops.
    this.#checkPosition(currentFrameIndex);
  }

  #takeFramesCount(): void {
    const { framesCount, framesPerSecond, frameDurationInSeconds, currentProgress } = this;
    const { durationInSeconds, framesCountInProject } = this.#state;
    const isSame = Math.floor(framesCount / framesPerSecond) === durationInSeconds;
    this.store?.setState({
      framesCount,
      hasRecording: framesCount > 1,
      framesPerSecond,
      durationInSeconds: isSame ? durationInSeconds : this.durationInSeconds(),
      currentProgress,
      framesCountInProject: isSame ? framesCountInProject : this.framesCountInProject(),
      frameDurationInSeconds,
    });
    // Must follow the update, because the limit in frames is computed from the stored frame rate.
    // With that rate still at 0, the first count would seem to reach any limit.
    this.#checkLength(framesCount);
  }

  /**
   * Reaching the limit is enough: at a limit of 300 frames, count 300 stops the recording and 299
   * doesn't.
   */
  #checkLength(count: number): void {
    const { status, canStopRecording } = this.#state;
    if (!this.#hasLimit || count < this.#limitInFrames || !this.#mayAct) return;
    if (status === RecordingStatus.Recording && canStopRecording) void this.#endAtLimit(() => this.stopRecording());
  }

  /**
   * Pauses playing or stops recording at the limit. The status is read once at the top, so only
   * one of the two can happen in a call.
   */
  #checkPosition(frame: number): void {
    const limit = this.#limitInFrames;
    const { status, canPause, canStopRecording, canSeek } = this.#state;
    if (!this.#hasLimit || frame < limit || !this.#mayAct) return;
    if (status === RecordingStatus.Playing && canPause) void this.#endAtLimit(() => this.pause());
    if (status === RecordingStatus.Recording && canStopRecording) void this.#endAtLimit(() => this.stopRecording());
    // Only a frame beyond the limit is moved back. The seek ends at the limit itself, so the
    // notification it causes doesn't start another one.
    if (frame > limit && canSeek && this.#recording && !this.#isLive) void this.#seek(this.#recording, limit);
  }

  /** Tells the host of the limit even if ending the recording fails. */
  async #endAtLimit(end: () => Promise<void>): Promise<void> {
    try {
      await end();
    } catch (error) {
      console.error('The recording did not end at its limit:', error);
    }
    this.#tellLimit();
  }

  /**
   * Catches the failure here because the callers don't await the result, and a rejection would go
   * unhandled.
   */
  async #seek(recording: Recording, frame: number): Promise<void> {
    try {
      await recording.seekToFrame(frame);
    } catch (error) {
      console.warn('The playhead stays beyond the limit:', error);
    }
  }

  #tellLimit(): void {
    const { recordingLimitInSeconds } = this.#state;
    const value = { recordingLimitInSeconds };
    this.#onNotification?.({ domain: Domain.Recording, type: Type.DidHitRecordingLimit, value });
  }
}

function flagsOf(
  status: RecordingStatus,
): Pick<RecordingState, 'status' | 'isPaused' | 'isRecording' | 'isPlaying' | 'isSeeking'> {
  return {
    status,
    isPaused: status === RecordingStatus.Pause,
    isRecording: status === RecordingStatus.Recording,
    isPlaying: status === RecordingStatus.Playing,
    isSeeking: status === RecordingStatus.Seeking,
  };
}
