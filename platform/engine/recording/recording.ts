import { Emitter, type Remover } from '#common';
import type { Effect } from '../document/document.ts';
import { type Enumeration, enumeration, Handle } from '../door/handle.ts';
import type { Notifications } from '../door/notifications.ts';
import { NotificationDomain, RecordingNotification as Type } from '../notification-types.ts';
import type { Project } from '../project.ts';
import { type RecordingRecord, recordingId } from '../records/index.ts';
import { isSame } from '../values.ts';
import { EditorMode, RecordingMode, RecordingRate, RecordingStatus } from '../vocabulary.ts';
import { framesIn } from './clips.ts';
import { advance } from './playhead.ts';
import { Screening } from './screening.ts';
import { Session } from './session.ts';
import { mendSpeech } from './voice/mend-speech.ts';

const framesPerSecond = 30;

/** What scripts are told of, one by one, when it has changed. What may be done now comes before how far it has come. */
const told = {
  state: Type.DidChangeState,
  actions: Type.DidChangeActionsState,
  mode: Type.DidChangeMode,
  rate: Type.DidChangeRate,
  isMuted: Type.DidChangeIsMuted,
  framesCount: Type.DidChangeFramesCount,
  currentFrameIndex: Type.DidChangeCurrentFrameIndex,
} as const;

/** While the hand is at these, it changes nothing: a recording goes on playing. */
const harmlessModes: readonly EditorMode[] = [EditorMode.None, EditorMode.Point];

/** Somebody else records this slide as long as her recording grows at least so often (milliseconds). */
const longestSilence = 3000;

/**
 * Records what happens on the slide in view, with the voice, and plays it. Behind the last frame of a recording the slide is
 * there as it is, and so it is again as soon as the user works on it.
 */
export class Recording extends Handle {
  readonly #project: Project;
  readonly #notifications: Notifications;
  readonly #removers: Remover[] = [];
  readonly #events = new Emitter<{ change: [] }>();
  #slide: string;
  #state: RecordingStatus = RecordingStatus.Pause;
  #mode: RecordingMode = RecordingMode.Mix;
  #rate: RecordingRate = RecordingRate.Rate1;
  #isMuted = false;
  /** The playhead, in frames and parts of them. */
  #frame = 0;
  /** A moment of the recording is on the canvas. Without it that has the slide as it is, and the playhead is at the end. */
  #screening: Screening | undefined;
  #session: Session | undefined;
  /** What a session does last is told like everything else. */
  #isFinishing = false;
  #timer: ReturnType<typeof setInterval> | undefined;
  #tickedAt = 0;
  #wasPlaying = false;
  /** Runs while the recording grows by another hand. */
  #others: ReturnType<typeof setTimeout> | undefined;
  #last: Readonly<Record<keyof typeof told, unknown>>;

  constructor(project: Project, notifications: Notifications) {
    super();
    this.#project = project;
    this.#notifications = notifications;
    this.#slide = project.slides.currentId;
    this.#last = this.#values();
    this.#removers.push(
      project.document.subscribe((_, effects, isOwn) => this.#follow(effects, isOwn)),
      project.microphone?.subscribe(() => this.#session?.followMicrophone(this.#isMuted)) ?? (() => {}),
    );
    const press = ({ target }: PointerEvent) => {
      const isWork = target === project.board.canvas && !harmlessModes.includes(project.mode) && !project.isReadonly;
      if (isWork) this.#giveBack();
    };
    window.addEventListener('pointerdown', press, { capture: true });
    this.#removers.push(() => window.removeEventListener('pointerdown', press, { capture: true }));
  }

  /** Told after the playhead, the state or the recording of the slide has become another one. */
  subscribe(listener: () => void): Remover {
    return this.#events.on('change', listener);
  }

  get framesPerSecond(): number {
    return this.#recording?.framesPerSecond ?? framesPerSecond;
  }

  get frameDurationInSeconds(): number {
    return 1 / this.framesPerSecond;
  }

  get framesCount(): number {
    return this.#session?.framesCount ?? framesOf(this.#recording);
  }

  get currentFrameIndex(): number {
    if (this.#session) return this.#session.frame;
    const last = Math.max(0, this.framesCount - 1);
    return this.#screening ? Math.min(last, Math.floor(this.#frame)) : last;
  }

  /** From 0 to 1. */
  get currentProgress(): number {
    return this.framesCount > 1 ? this.currentFrameIndex / (this.framesCount - 1) : 0;
  }

  get state(): Enumeration<RecordingStatus> {
    return enumeration(this.#state);
  }

  get mode(): Enumeration<RecordingMode> {
    return enumeration(this.#mode);
  }

  /** How many times as fast as usual it plays. What is recorded meanwhile plays so fast ever after. */
  get rate(): Enumeration<RecordingRate> {
    return enumeration(this.#rate);
  }

  set rate({ value }: Enumeration<RecordingRate>) {
    if (!this.canSetRate) return;
    this.#rate = value;
    this.#tell();
  }

  get isMuted(): boolean {
    return this.#isMuted;
  }

  get canStartRecording(): boolean {
    return this.#state === RecordingStatus.Pause && !this.#project.isReadonly && this.#others === undefined;
  }

  get canStopRecording(): boolean {
    return this.#state === RecordingStatus.Recording;
  }

  get canPlay(): boolean {
    return this.#state === RecordingStatus.Pause && this.framesCount > 1;
  }

  get canPause(): boolean {
    return this.#state === RecordingStatus.Playing;
  }

  get canSeek(): boolean {
    return this.#state !== RecordingStatus.Recording && this.framesCount > 1;
  }

  get canSetMode(): boolean {
    return this.#state !== RecordingStatus.Recording;
  }

  get canSetRate(): boolean {
    return this.canSetMode;
  }

  /** In whole seconds. */
  currentTimeInSeconds(): number {
    return Math.floor(this.currentFrameIndex / this.framesPerSecond);
  }

  durationInSeconds(): number {
    return Math.floor(this.framesCount / this.framesPerSecond);
  }

  /** Of all slides. */
  framesCountInProject(): number {
    const { slides } = this.#project;
    const others = slides.all.filter(({ id }) => id !== this.#slide);
    return others.reduce((count, { id }) => count + framesOf(slides.recordingOf(id)), this.framesCount);
  }

  setMode({ value }: Enumeration<RecordingMode>): boolean {
    if (!this.canSetMode) return false;
    this.#mode = value;
    this.#tell();
    return true;
  }

  /** Goes on from what the canvas shows: behind the playhead, or at the end where that is the slide as it is. */
  async startRecording(): Promise<void> {
    if (!this.canStartRecording) return;
    this.#begin();
  }

  /** Resolves once the voice is kept too. */
  async stopRecording(): Promise<void> {
    await this.#finish();
  }

  /** At the end it begins anew. */
  async play(): Promise<void> {
    // Whoever has just sought a place wants to hear it now.
    this.endSeeking();
    if (!this.canPlay) return;
    this.#show(this.currentFrameIndex >= this.framesCount - 1 ? 0 : this.#frame);
    this.#setState(RecordingStatus.Playing);
  }

  async pause(): Promise<void> {
    if (!this.canPause) return;
    this.#setState(RecordingStatus.Pause);
  }

  /** A hand leads the playhead. What plays waits until it lets go. */
  startSeeking(): void {
    if (!this.canSeek || this.#state === RecordingStatus.Seeking) return;
    this.#wasPlaying = this.#state === RecordingStatus.Playing;
    this.#setState(RecordingStatus.Seeking);
  }

  endSeeking(): void {
    if (this.#state !== RecordingStatus.Seeking) return;
    const goesOn = this.#wasPlaying && this.#screening !== undefined;
    this.#setState(goesOn ? RecordingStatus.Playing : RecordingStatus.Pause);
  }

  async seekToProgress(progress: number): Promise<void> {
    await this.seekToFrame(Math.round(progress * this.framesCount));
  }

  /** The last frame is where the slide is as it is. */
  async seekToFrame(index: number): Promise<void> {
    if (!this.canSeek || Number.isNaN(index)) return;
    this.#show(Math.max(0, index));
    this.#tell();
  }

  async mute(): Promise<void> {
    this.#setMuted(true);
  }

  async unmute(): Promise<void> {
    this.#setMuted(false);
  }

  /** The user may have another slide in view, or may do something else. */
  refresh(): void {
    const { slides, isReadonly } = this.#project;
    if (slides.currentId !== this.#slide) this.#changeSlide();
    else if (isReadonly && this.#session) void this.#finish();
    this.#tell();
  }

  protected override released(): void {
    clearInterval(this.#timer);
    clearTimeout(this.#others);
    void this.#session?.finish();
    this.#session = undefined;
    this.#screening?.end();
    this.#screening = undefined;
    for (const remove of this.#removers) remove();
    this.#events.removeAllListeners();
  }

  get #recording(): RecordingRecord | undefined {
    return this.#project.slides.recordingOf(this.#slide);
  }

  #begin(): void {
    this.#session = new Session({
      project: this.#project,
      mode: this.#mode,
      rate: this.#rate,
      framesPerSecond: this.framesPerSecond,
      screening: this.#screening,
      frame: this.currentFrameIndex,
      liveAgain: () => this.#leave(),
    });
    this.#session.followMicrophone(this.#isMuted);
    this.#setState(RecordingStatus.Recording);
  }

  async #finish(): Promise<void> {
    const finished = this.#endSession();
    if (!finished) return;
    if (this.#screening) this.#show(this.#frame);
    this.#setState(RecordingStatus.Pause);
    await finished;
  }

  /** Nothing where none is under way. */
  #endSession(): Promise<void> | undefined {
    const session = this.#session;
    if (!session || this.#isFinishing) return;
    this.#frame = session.frame;
    this.#isFinishing = true;
    const finished = session.finish();
    this.#isFinishing = false;
    this.#session = undefined;
    return finished;
  }

  /** Whoever records a lesson turns the pages: the recording of the next slide goes on where that ended. */
  #changeSlide(): void {
    this.#slide = this.#project.slides.currentId;
    clearTimeout(this.#others);
    this.#others = undefined;
    this.#leave();
    // Nobody hears of an end in between: the microphone stays open.
    const finished = this.#endSession();
    if (finished && !this.#project.isReadonly) this.#begin();
    else if (this.#state !== RecordingStatus.Pause) this.#setState(RecordingStatus.Pause);
  }

  #show(frame: number): void {
    const recording = this.#recording;
    if (!recording || frame >= this.framesCount - 1) {
      this.#leave();
      return;
    }
    this.#frame = frame;
    this.#screening ??= new Screening(this.#project, recording, frame);
    this.#screening.show(frame, {
      isPlaying: this.#state === RecordingStatus.Playing,
      isSought: this.#state === RecordingStatus.Seeking,
      rate: this.#rate,
    });
  }

  /** The canvas has the slide as it is. */
  #leave(): void {
    const screening = this.#screening;
    this.#screening = undefined;
    screening?.end();
  }

  /** The user works on the slide: it is there again. */
  #giveBack(): void {
    if (!this.#screening || this.#session) return;
    this.#leave();
    this.#setState(RecordingStatus.Pause);
  }

  #setState(state: RecordingStatus): void {
    this.#state = state;
    this.#project.isRecording = state === RecordingStatus.Recording;
    const isGoing = state === RecordingStatus.Playing || state === RecordingStatus.Recording;
    clearInterval(this.#timer);
    this.#tickedAt = performance.now();
    if (isGoing) this.#timer = setInterval(() => this.#tick(), 1000 / framesPerSecond);
    if (this.#screening && !this.#session) this.#show(this.#frame);
    this.#tell();
  }

  #tick(): void {
    const now = performance.now();
    const seconds = (now - this.#tickedAt) / 1000;
    this.#tickedAt = now;
    if (this.#session) this.#session.tick();
    else if (this.#screening) {
      const frame = advance(this.#screening.timeline, this.#frame, seconds, this.#rate);
      this.#show(frame);
      if (!this.#screening) this.#setState(RecordingStatus.Pause);
    }
    this.#tell();
  }

  #setMuted(isMuted: boolean): void {
    this.#isMuted = isMuted;
    this.#session?.followMicrophone(isMuted);
    this.#tell();
  }

  #follow(effects: readonly Effect[], isOwn: boolean): void {
    let isWork = false;
    for (const { before, after } of effects) {
      const { kind, id } = (before ?? after)!;
      if (kind !== 'recording') isWork ||= kind !== 'file';
      else if (id === recordingId(this.#slide)) {
        const [was, is] = [before, after] as (RecordingRecord | undefined)[];
        // One that comes as a whole, as with a board that is opened, is nobody's at work.
        if (!isOwn && was && framesOf(is) > framesOf(was)) this.#waitForOthers();
        this.#followRecording(is);
      }
      if (kind === 'recording' && !before && after) this.#mend(after as RecordingRecord);
    }
    if (isWork && isOwn) this.#giveBack();
  }

  #waitForOthers(): void {
    clearTimeout(this.#others);
    this.#others = setTimeout(() => {
      this.#others = undefined;
      this.#tell();
    }, longestSilence);
  }

  #followRecording(recording: RecordingRecord | undefined): void {
    if (this.#screening && recording) {
      this.#screening.follow(recording);
      if (!this.#session) this.#show(this.#frame);
    } else if (this.#screening) this.#giveBack();
    this.#tell();
  }

  /**
   * A whole recording has come: its page may have been killed while somebody spoke. On a board of others she may speak still,
   * and each of them would keep a sound of it.
   */
  #mend(recording: RecordingRecord): void {
    const { document, files, isShared } = this.#project;
    if (isShared || !recording.speech || Object.keys(recording.speech).length === 0) return;
    mendSpeech(recording, files).then(
      (changes) => document.run(changes),
      (error) => console.error('A voice can’t be mended:', error),
    );
  }

  #values(): Record<keyof typeof told, unknown> {
    const { canStartRecording, canStopRecording, canPlay, canPause, canSeek, canSetMode, canSetRate } = this;
    const { framesCount, currentFrameIndex } = this;
    return {
      state: this.#state,
      actions: [canStartRecording, canStopRecording, canPlay, canPause, canSeek, canSetMode, canSetRate],
      mode: this.#mode,
      rate: this.#rate,
      isMuted: this.#isMuted,
      framesCount,
      currentFrameIndex,
    };
  }

  #tell(): void {
    const last = this.#last;
    const now = this.#values();
    this.#last = now;
    const changed = (Object.keys(told) as (keyof typeof told)[]).filter((name) => !isSame(last[name], now[name]));
    for (const name of changed) this.#notifications.send(NotificationDomain.Recording, told[name]);
    if (changed.length > 0) this.#events.emit('change');
  }
}

function framesOf(recording: RecordingRecord | undefined): number {
  return recording ? framesIn(recording.clips) : 0;
}
