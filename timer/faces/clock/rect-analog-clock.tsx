import { pointAt } from '../countdown/dial.ts';
import { minutes } from './analog-clock.tsx';
import type { ClockProps } from './digital-clock.tsx';
import { Hands } from './hands.tsx';
import { HourNumbers } from './hour-numbers.tsx';

/** Half the side of the square on which the outer ends of the ticks lie, and of those of the numbers. */
const TICKS = 90;
const HOURS = 107;
const AFTERNOON = 58;

/** From the middle of a side to its corner. */
const tickLengths = [6, 6, 7, 9, 11, 15, 18, 23];

/** The square clock. */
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

/** Where a direction, in degrees clockwise from the top, meets a square around 0, 0. */
function onSquare(degrees: number, half: number): { x: number; y: number } {
  const { x, y } = pointAt(degrees, half);
  const scale = half / Math.max(Math.abs(x), Math.abs(y));
  return { x: x * scale, y: y * scale };
}
