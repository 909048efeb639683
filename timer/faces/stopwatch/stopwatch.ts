import { LONGEST } from '../../time/index.ts';
import type { Movement, RunState } from '../run/run.ts';

/** All times in milliseconds. */
export interface Stopwatch extends RunState {
  readonly elapsed: number;
  /** While it runs: the clock when nothing had elapsed yet. */
  readonly startedAt: number;
  /** The smallest time that is shown. */
  readonly step: number;
}

export const stopwatchAtZero: Stopwatch = { status: 'idle', isWaiting: false, elapsed: 0, startedAt: 0, step: 1000 };

const LIMIT = LONGEST * 1000;

/** Nobody sees more of them. */
const FRAME = 1000 / 60;

export const stopwatchMovement: Movement<Stopwatch> = {
  started: (stopwatch, now) => ({ ...stopwatch, status: 'running', startedAt: now - stopwatch.elapsed }),
  ticked(stopwatch, now) {
    const elapsed = Math.min(Math.max(0, now - stopwatch.startedAt), LIMIT);
    return { ...stopwatch, elapsed, status: elapsed < LIMIT ? 'running' : 'paused' };
  },
  // It goes on from what is shown.
  paused: (stopwatch) => ({
    ...stopwatch,
    status: 'paused',
    elapsed: stopwatch.elapsed - (stopwatch.elapsed % stopwatch.step),
  }),
  cleared: ({ step }) => ({ ...stopwatchAtZero, step }),
  untilNextTick: ({ startedAt, step }, now) => (step < FRAME ? FRAME : step - ((now - startedAt) % step)),
};
