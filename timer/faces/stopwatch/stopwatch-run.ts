import type { TickSource } from '#webcommon';
import type { TimerState, TimerStore } from '../../store/index.ts';
import { monotonicClock, Run } from '../run/run.ts';
import { type Stopwatch, stopwatchAtZero, stopwatchMovement } from './stopwatch.ts';

/** The stopwatch of a window. It pauses while the settings are open. */
export class StopwatchRun extends Run<Stopwatch> {
  constructor(timer: TimerStore, ticks: TickSource, now = monotonicClock) {
    super(timer, ticks, stopwatchMovement, stopwatchAtZero, now);
  }

  override play(): void {
    this.store.setState({ step: this.timer.state.showCentiseconds ? 10 : 1000 });
    super.play();
  }

  protected react(before: TimerState, after: TimerState): void {
    if (after.isEditDrawerMode === before.isEditDrawerMode) return;
    if (after.isEditDrawerMode) this.pause(true);
    else if (this.state.isWaiting) this.play();
  }

  protected end(): void {
    this.timer.telemetry.send('playModePaused');
  }
}
