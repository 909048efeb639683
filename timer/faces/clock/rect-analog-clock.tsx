import { pointAt } from '../countdown/dial.ts';
import { minutes } from './analog-clock.tsx';
import type { ClockProps } from './digital-clock.tsx';
import { Hands } from './hands.tsx';
import { HourNumbers } from './hour-numbers.tsx';

/** Half the side lengths of three squares: the outer ends of the ticks, the hours, and the hours from 13 on. */
const TICKS = 90;
const HOURS = 107;
const AFTERNOON = 58;

/** Lengths of the ticks from the middle of a side to the corner. */
const tickLengths = [6, 6, 7, 9, 11, 15, 18, 23];

export function RectAnalogClock({ time, is24Hours, showsSeconds }: ClockProps) {
  return (
    <svg id="rectangle-analog-clock-segment" className="analog-clock" viewBox="-120 -120 240 240" aria-hidden="true">
      {minutes.map((minute) => {
        const side = Math.round(minute / 15) * 90;
        const fromMiddle = minute - (side / 90) * 15;
        const x = 85 * Math.sin((fromMiddle * Math.PI) / 30);
        return (
          <line
            key={minute}
            className={minute % 5 === 0 ? 'clock-tick is-large' : 'clock-tick'}
            transform={`rotate(${side})`}
            x1={x}
            x2={x}
            y1={-TICKS}
            y2={-TICKS + tickLengths[Math.abs(fromMiddle)]!}
          />
        );
      })}
      <HourNumbers place={onSquare} distance={HOURS} afternoon={is24Hours ? AFTERNOON : undefined} />
      <Hands time={time} showsSeconds={showsSeconds} />
    </svg>
  );
}

/** Point on a square around the origin in a direction, in degrees clockwise from the top. */
function onSquare(degrees: number, half: number): { x: number; y: number } {
  const { x, y } = pointAt(degrees, half);
  const scale = half / Math.max(Math.abs(x), Math.abs(y));
  return { x: x * scale, y: y * scale };
}
