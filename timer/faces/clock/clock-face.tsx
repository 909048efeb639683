import { useEffect, useState } from 'react';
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
  const said = useLater(spokenClockTime(time, is24Hours, formatter));
  const Clock = !isAnalog ? DigitalClock : isRound ? AnalogClock : RectAnalogClock;
  return (
    <>
      <Clock time={time} is24Hours={is24Hours} showsSeconds={showsSeconds} />
      <VisuallyHidden aria-live="polite">{said}</VisuallyHidden>
    </>
  );
}

/**
 * Returns the text after a short delay. A screen reader announces only changes, and this way it first reads the control
 * that was just pressed.
 */
function useLater(text: string): string {
  const [said, setSaid] = useState('');
  useEffect(() => {
    const timer = setTimeout(() => setSaid(text), 100);
    return () => clearTimeout(timer);
  }, [text]);
  return said;
}
