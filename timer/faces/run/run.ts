import { createStore } from 'zustand/vanilla';
import type { Remover } from '#common';
import type { TickSource } from '#webcommon';
import type { TimerState, TimerStore } from '../../store/index.ts';

/** "over": a countdown stands at zero before it shows its set time again. */
export type RunStatus = 'idle' | 'running' | 'paused' | 'over';

export interface RunState {
  readonly status: RunStatus;
  /** Paused only as long as the settings are open. */
  readonly isWaiting: boolean;
}

/** How something that counts changes. `now` is the clock, in milliseconds. */
export interface Movement<State extends RunState> {
  started(state: State, now: number): State;
  /** What the clock says. Nothing is lost when a tick comes late. */
  ticked(state: State, now: number): State;
  paused(state: State): State;
  cleared(state: State): State;
  /** How long what is shown stays right. */
  untilNextTick(state: State, now: number): number;
}

/** A countdown or a stopwatch at work: play, pause, reset, and the ticks at which it is drawn again. */
export abstract class Run<State extends RunState> {
  readonly store;
  protected readonly timer: TimerStore;
  readonly #movement: Movement<State>;
  readonly #ticks: TickSource;
  readonly #now: () => number;
  #stopTick: Remover | undefined;

  constructor(timer: TimerStore, ticks: TickSource, movement: Movement<State>, first: State, now: () => number) {
    this.timer = timer;
    this.store = createStore<State>(() => first);
    this.#movement = movement;
    this.#ticks = ticks;
    this.#now = now;
  }

  get state(): State {
    return this.store.getState();
  }

  /** Heeds the settings from now on. The answer ends the run and all that it still had to do. */
  follow(): Remover {
    const stop = this.timer.store.subscribe((after, before) => this.react(before, after));
    this.react(this.timer.state, this.timer.state);
    return () => {
      stop();
      this.#stopTick?.();
      this.timer.store.setState({ isTimerPlaying: false });
    };
  }

  play(): void {
    if (this.state.status === 'running') return;
    this.start(this.state);
    this.timer.telemetry.send('playModeStarted');
  }

  pause(isWaiting = false): void {
    if (this.state.status !== 'running') return;
    this.#tick();
    // The tick may have found nothing left.
    if (this.state.status !== 'running') return;
    this.show({ ...this.#movement.paused(this.state), isWaiting });
    this.timer.telemetry.send('playModePaused');
  }

  reset(): void {
    this.show({ ...this.#movement.cleared(this.state), isWaiting: false });
    this.timer.telemetry.send('playModeReset');
  }

  /** The settings have changed. */
  protected abstract react(before: TimerState, after: TimerState): void;

  protected start(state: State): void {
    this.show({ ...this.#movement.started(state, this.#now()), isWaiting: false });
  }

  /** Shows a state, and goes on from there if it runs. */
  protected show(state: State): void {
    this.#stopTick?.();
    this.store.setState(state);
    const isTimerPlaying = state.status === 'running';
    if (isTimerPlaying !== this.timer.state.isTimerPlaying) this.timer.store.setState({ isTimerPlaying });
    if (!isTimerPlaying) return;
    const wait = this.#movement.untilNextTick(state, this.#now());
    this.#stopTick = this.#ticks.every(Math.max(1, Math.ceil(wait)), () => this.#tick());
  }

  /** The count has come to its end by itself. */
  protected abstract end(): void;

  #tick(): void {
    this.show(this.#movement.ticked(this.state, this.#now()));
    if (this.state.status !== 'running') this.end();
  }
}

/** One clock for everything that counts. It never jumps when the computer's time is corrected. */
export const monotonicClock = () => performance.now();
