import type { Movement, RunState } from '../run/run.ts';

export interface Countdown extends RunState {
  /** The seconds that the countdown starts from and returns to. */
  readonly setTime: number;
  /** The remaining seconds as shown, rounded up. */
  readonly left: number;
  /** Clock time at which the countdown ends, while it runs. */
  readonly endsAt: number;
}

export function idle(setTime: number): Countdown {
  return { status: 'idle', isWaiting: false, setTime, left: setTime, endsAt: 0 };
}

export const countdownMovement: Movement<Countdown> = {
  started: (countdown, now) => ({ ...countdown, status: 'running', endsAt: now + countdown.left * 1000 }),
  ticked(countdown, now) {
    const left = Math.max(0, Math.ceil((countdown.endsAt - now) / 1000));
    return { ...countdown, left, status: left > 0 ? 'running' : 'over' };
  },
  paused: (countdown) => ({ ...countdown, status: 'paused' }),
  cleared: ({ setTime }) => idle(setTime),
  untilNextTick: ({ endsAt, left }, now) => endsAt - now - (left - 1) * 1000,
};
