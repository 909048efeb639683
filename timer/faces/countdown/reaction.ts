import type { TimerState } from '../../store/index.ts';
import { HOUR, toSeconds } from '../../time/index.ts';
import type { Countdown } from './countdown.ts';

export type Watched = Pick<TimerState, 'timerTime' | 'showTimerClockType' | 'isEditDrawerMode'>;

/**
 * - `limit`: the dial holds an hour at most
 * - `restart`: run on from the new set time
 * - `renew`: stand still at the new set time, as before
 * - `clear`: be ready to start from the new set time
 * - `wait` and `resume`: for the settings
 */
export type Reaction = 'limit' | 'restart' | 'renew' | 'clear' | 'wait' | 'resume' | undefined;

/** What a countdown does when the settings change. */
export function reactionTo({ status, isWaiting }: Countdown, before: Watched, after: Watched): Reaction {
  const setTime = toSeconds(after.timerTime);
  if (after.showTimerClockType && setTime > HOUR) return 'limit';
  // Also the same time, when it is chosen again.
  if (after.timerTime !== before.timerTime) {
    if (status === 'running' && setTime > 0) return 'restart';
    return status === 'paused' && !after.showTimerClockType ? 'renew' : 'clear';
  }
  if (status === 'running' && isHeldBack(after) && !isHeldBack(before)) return 'wait';
  if (isWaiting && !isHeldBack(after) && isHeldBack(before)) return 'resume';
  return undefined;
}

/** The digits run on beside the open settings; the dial waits. */
export function isHeldBack({ isEditDrawerMode, showTimerClockType }: Watched): boolean {
  return isEditDrawerMode && showTimerClockType;
}
