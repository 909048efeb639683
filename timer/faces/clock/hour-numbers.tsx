import { DialNumber } from '../glyphs/index.ts';

const hours = Array.from({ length: 12 }, (_, index) => index + 1);

interface Props {
  /** Where a number stands, by its direction and how far out it is. */
  place: (degrees: number, distance: number) => { x: number; y: number };
  distance: number;
  /** Of the numbers from 13 to 24; without it there are none. */
  afternoon: number | undefined;
}

export function HourNumbers({ place, distance, afternoon }: Props) {
  return hours.map((hour) => (
    <g key={hour}>
      <DialNumber value={hour} {...place(hour * 30, distance)} height={16} />
      {afternoon && (
        <DialNumber className="glyph clock-afternoon" value={hour + 12} {...place(hour * 30, afternoon)} height={9} />
      )}
    </g>
  ));
}
