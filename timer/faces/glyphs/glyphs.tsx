import { memo, type SVGProps } from 'react';
import { DIGIT_HEIGHT, DIGIT_WIDTH, digits, meridiems, PEN } from './outlines.ts';
import './glyphs.css';

/** Distance from one numeral to the next. It is a little smaller than a numeral's box. */
const PITCH = 262;
/** Empty space at the left of a numeral's box. */
const BEARING = 24;

/** Widths of a readout's parts at a height of 1. */
export const TWO_DIGITS = (DIGIT_WIDTH + PITCH - 2 * BEARING) / DIGIT_HEIGHT;
export const SEPARATOR = 55 / DIGIT_HEIGHT;
export const MERIDIEM = 600 / DIGIT_HEIGHT;

interface NumberProps {
  value: number;
  /** Omits the leading zero. */
  isShort?: boolean;
}

/** A number from 0 to 99. It fills the height of its container and has the colour of the text. */
export const TwoDigits = memo(function TwoDigits({ value, isShort = false }: NumberProps) {
  const isOne = isShort && value < 10;
  const left = BEARING + (isOne ? PITCH : 0);
  return (
    <Drawing viewBox={`${left} 0 ${DIGIT_WIDTH + PITCH - BEARING - left} ${DIGIT_HEIGHT}`}>
      {!isOne && <path d={digits[Math.floor(value / 10)]} />}
      <path d={digits[value % 10]} transform={`translate(${PITCH})`} />
    </Drawing>
  );
});

export const ColonGlyph = memo(function ColonGlyph() {
  return (
    <Drawing viewBox={`0 0 55 ${DIGIT_HEIGHT}`}>
      <path d="M27.4 102h.01M27.4 246h.01" />
    </Drawing>
  );
});

/** The dot before a fraction: the lower half of the colon. */
export const DotGlyph = memo(function DotGlyph() {
  return (
    <Drawing viewBox={`0 0 55 ${DIGIT_HEIGHT}`}>
      <path d="M27.4 319h.01" />
    </Drawing>
  );
});

export function MeridiemGlyph({ half }: { half: keyof typeof meridiems }) {
  return (
    <Drawing viewBox={`0 0 600 ${DIGIT_HEIGHT}`}>
      <path d={meridiems[half]} />
    </Drawing>
  );
}

export function ArrowGlyph({ isUp }: { isUp: boolean }) {
  return (
    <Drawing viewBox="0 0 25 24" strokeWidth={2}>
      <path d={isUp ? 'M5.5 15.5l7 -7l7 7' : 'M5.5 8.5l7 7l7 -7'} />
    </Drawing>
  );
}

interface DialNumberProps extends SVGProps<SVGGElement> {
  value: number;
  /** Centre of the number. */
  x: number;
  y: number;
  height: number;
}

/** A number for use in an SVG. */
export const DialNumber = memo(function DialNumber({ value, x, y, height, ...others }: DialNumberProps) {
  const numerals = [...`${value}`].map(Number);
  const scale = height / DIGIT_HEIGHT;
  const width = DIGIT_WIDTH + PITCH * (numerals.length - 1);
  return (
    <g
      className="glyph"
      strokeWidth={PEN}
      transform={`translate(${x - (width / 2) * scale} ${y - height / 2}) scale(${scale})`}
      {...others}
    >
      {numerals.map((numeral, position) => (
        // biome-ignore lint/suspicious/noArrayIndexKey: a numeral is identified by its position
        <path key={position} d={digits[numeral]} transform={`translate(${PITCH * position})`} />
      ))}
    </g>
  );
});

function Drawing({ strokeWidth = PEN, ...others }: SVGProps<SVGSVGElement>) {
  return <svg className="glyph" strokeWidth={strokeWidth} aria-hidden="true" {...others} />;
}
