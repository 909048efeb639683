import { useTimerState } from '../timer-context.ts';

/** What the window shows of the time, by its mode. */
export function TimerFace() {
  const mode = useTimerState(({ appMode }) => appMode);
  return <div>{mode}</div>;
}
