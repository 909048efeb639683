import { VisuallyHidden } from '#design';
import { useFormatter } from '#i18n/timer';
import { spokenClockTime } from '../../time/index.ts';
import { useTimerState } from '../../timer-context.ts';
import { AnalogClock } from './analog-clock.tsx';
import { DigitalClock } from './digital-clock.tsx';
import { RectAnalogClock } from './rect-analog-clock.tsx';
import { useTimeOfDay } from './use-time-of-day.ts';
import './clock.css';

export function ClockFace() {
  const formatter = useFormatter();
  const isAnalog = useTimerState(({ showAnalogClock }) => showAnalogClock);
  const isRound = useTimerState(({ isClockLayout }) => isClockLayout);
  const is24Hours = useTimerState(({ show24HrsClockFormat }) => show24HrsClockFormat);
  const showsSeconds = useTimerState(({ showSecFormat }) => showSecFormat);
  const time = useTimeOfDay();
  const Clock = !isAnalog ? DigitalClock : isRound ? AnalogClock : RectAnalogClock;
  return (
    <>
      <Clock time={time} is24Hours={is24Hours} showsSeconds={showsSeconds} />
      <VisuallyHidden aria-live="polite">{spokenClockTime(time, is24Hours, formatter)}</VisuallyHidden>
    </>
  );
}
