import type { ClockProps } from './digital-clock.tsx';

/** The hands of both analog clocks. The origin is the centre. */
export function Hands({ time: { hours, minutes, seconds }, showsSeconds }: Omit<ClockProps, 'is24Hours'>) {
  return (
    <g className="clock-hands">
      <line strokeWidth={5} y2={-42} transform={`rotate(${30 * hours + minutes / 2})`} />
      <line strokeWidth={3.5} y2={-66} transform={`rotate(${6 * minutes})`} />
      {showsSeconds && <line className="clock-seconds" y1={12} y2={-70} transform={`rotate(${6 * seconds})`} />}
      <circle r={3.5} />
    </g>
  );
}
