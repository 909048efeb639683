import { centerAt, pointAt } from '../countdown/dial.ts';
import type { ClockProps } from './digital-clock.tsx';
import { Hands } from './hands.tsx';
import { HourNumbers } from './hour-numbers.tsx';

const MARKERS = 99;
const HOURS = 82;
const AFTERNOON = 59;

export const minutes = Array.from({ length: 60 }, (_, index) => index);

export function AnalogClock({ time, is24Hours, showsSeconds }: ClockProps) {
  return (
    <svg id="analog-clock-segment" className="analog-clock" viewBox="-120 -120 240 240" aria-hidden="true">
      <circle className="clock-ground" r={110} />
      {minutes.map((minute) => (
        <circle
          key={minute}
          className={minute % 5 === 0 ? 'clock-marker is-large' : 'clock-marker'}
          {...centerAt(minute * 6, MARKERS)}
          r={minute % 5 === 0 ? 2.4 : 0.9}
        />
      ))}
      <HourNumbers place={pointAt} distance={HOURS} afternoon={is24Hours ? AFTERNOON : undefined} />
      <Hands time={time} showsSeconds={showsSeconds} />
    </svg>
  );
}
