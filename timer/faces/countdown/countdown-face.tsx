import { useTimerApp, useTimerState } from '../../timer-context.ts';
import { useRun } from '../run/use-run.ts';
import { AnalogTimer } from './analog-timer.tsx';
import type { Countdown } from './countdown.ts';
import { CountdownRun } from './countdown-run.ts';
import { DigitalTimer } from './digital-timer.tsx';

/** The countdown, with digits or on a dial. */
export function CountdownFace() {
  const { host } = useTimerApp();
  const [run, countdown] = useRun<Countdown, CountdownRun>(
    (timer, ticks) => new CountdownRun(timer, ticks, { hasEditWindow: host.editWindow !== undefined }),
  );
  const isAnalog = useTimerState(({ showTimerClockType }) => showTimerClockType);
  const Face = isAnalog ? AnalogTimer : DigitalTimer;
  return <Face run={run} countdown={countdown} />;
}
