import { DialNumber } from '../glyphs/index.ts';

const hours = Array.from({ length: 12 }, (_, index) => index + 1);

interface Props {
  /** Position of a number, by its angle and its distance from the centre. */
  place: (degrees: number, distance: number) => { x: number; y: number };
  distance: number;
  /** Distance of the numbers 13 to 24 from the centre. If undefined, they aren't shown. */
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
