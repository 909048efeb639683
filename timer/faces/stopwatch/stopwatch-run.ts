import type { TickSource } from '#webcommon';
import type { TimerState, TimerStore } from '../../store/index.ts';
import { monotonicClock, Run } from '../run/run.ts';
import { type Stopwatch, stopwatchAtZero, stopwatchMovement } from './stopwatch.ts';

/** The stopwatch of a window. It pauses while the settings are open. */
export class StopwatchRun extends Run<Stopwatch> {
  constructor(timer: TimerStore, ticks: TickSource, now = monotonicClock) {
    super(timer, ticks, stopwatchMovement, { ...stopwatchAtZero, step: stepFor(timer.state) }, now);
  }

  protected react(before: TimerState, after: TimerState): void {
    const step = stepFor(after);
    if (step !== this.state.step) this.show({ ...this.state, step });
    if (after.isEditDrawerMode === before.isEditDrawerMode) return;
    if (after.isEditDrawerMode) this.pause(true);
    else if (this.state.isWaiting) this.play();
  }

  protected end(): void {
    this.timer.telemetry.send('playModePaused');
  }
}

function stepFor({ showCentiseconds }: TimerState): number {
  return showCentiseconds ? 10 : 1000;
}
