import { LONGEST } from '../../time/index.ts';
import type { Movement, RunState } from '../run/run.ts';

/** The state of a stopwatch. All times are in milliseconds. */
export interface Stopwatch extends RunState {
  readonly elapsed: number;
  /** Clock time at which it would have started without pauses, while it runs. */
  readonly startedAt: number;
  /** The smallest unit that is shown. */
  readonly step: number;
}

export const stopwatchAtZero: Stopwatch = { status: 'idle', isWaiting: false, elapsed: 0, startedAt: 0, step: 1000 };

const LIMIT = LONGEST * 1000;

/** The display is updated at most 60 times a second. */
const FRAME = 1000 / 60;

export const stopwatchMovement: Movement<Stopwatch> = {
  started: (stopwatch, now) => ({ ...stopwatch, status: 'running', startedAt: now - stopwatch.elapsed }),
  ticked(stopwatch, now) {
    const elapsed = Math.min(Math.max(0, now - stopwatch.startedAt), LIMIT);
    return { ...stopwatch, elapsed, status: elapsed < LIMIT ? 'running' : 'paused' };
  },
  // Continue later from the value that is shown.
  paused: (stopwatch) => ({
    ...stopwatch,
    status: 'paused',
    elapsed: stopwatch.elapsed - (stopwatch.elapsed % stopwatch.step),
  }),
  cleared: ({ step }) => ({ ...stopwatchAtZero, step }),
  untilNextTick: ({ startedAt, step }, now) => (step < FRAME ? FRAME : step - ((now - startedAt) % step)),
};
