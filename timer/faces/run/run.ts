import { createStore } from 'zustand/vanilla';
import type { Remover } from '#common';
import type { TickSource } from '#webcommon';
import type { TimerState, TimerStore } from '../../store/index.ts';

/** "over": the countdown has ended and shows zero for a moment. */
export type RunStatus = 'idle' | 'running' | 'paused' | 'over';

export interface RunState {
  readonly status: RunStatus;
  /** Paused only because the settings are open. */
  readonly isWaiting: boolean;
}

/** State transitions of a countdown or stopwatch. `now` is the clock's time in milliseconds. */
export interface Movement<State extends RunState> {
  started(state: State, now: number): State;
  /** Computes the state from the clock, so that late ticks lose no time. */
  ticked(state: State, now: number): State;
  paused(state: State): State;
  cleared(state: State): State;
  /** Milliseconds until what is shown changes. */
  untilNextTick(state: State, now: number): number;
}

/** A countdown or stopwatch: play, pause and reset, and the ticks that update it. */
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

  /** Starts to react to settings. Call the returned function to end the run. */
  follow(): Remover {
    const stop = this.timer.store.subscribe((after, before) => this.react(before, after));
    this.react(this.timer.state, this.timer.state);
    return () => {
      stop();
      this.#stopTick?.();
      this.timer.store.setState({ isAtRest: true });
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
    // The tick may have ended the run.
    if (this.state.status !== 'running') return;
    this.show({ ...this.#movement.paused(this.state), isWaiting });
    this.timer.telemetry.send('playModePaused');
  }

  reset(): void {
    this.show({ ...this.#movement.cleared(this.state), isWaiting: false });
    this.timer.telemetry.send('playModeReset');
  }

  /** Called when the settings have changed. */
  protected abstract react(before: TimerState, after: TimerState): void;

  protected start(state: State): void {
    this.show({ ...this.#movement.started(state, this.#now()), isWaiting: false });
  }

  /** Sets a state, and schedules the next tick if it runs. */
  protected show(state: State): void {
    this.#stopTick?.();
    this.store.setState(state);
    const isAtRest = state.status === 'idle';
    if (isAtRest !== this.timer.state.isAtRest) this.timer.store.setState({ isAtRest });
    if (state.status !== 'running') return;
    const wait = this.#movement.untilNextTick(state, this.#now());
    this.#stopTick = this.#ticks.every(Math.max(1, Math.ceil(wait)), () => this.#tick());
  }

  /** Called when the count ends by itself. */
  protected abstract end(): void;

  #tick(): void {
    this.show(this.#movement.ticked(this.state, this.#now()));
    if (this.state.status !== 'running') this.end();
  }
}

/** The clock for all runs. Corrections of the computer's time don't affect it. */
export const monotonicClock = () => performance.now();
