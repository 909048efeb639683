import type { ReactNode } from 'react';
import { ColonGlyph, DotGlyph, SEPARATOR, TWO_DIGITS, TwoDigits } from './glyphs/index.ts';

/** Gap between the parts, as in `faces.css`. */
const GAP = 0.09;

interface Props {
  id?: string;
  /** Hours and minutes, or minutes and seconds. */
  pair: readonly [number, number];
  /** The hours, if `pair` is minutes and seconds. */
  before?: number;
  /** Omits the leading zero of the first number. */
  isShort?: boolean;
  /** Shown smaller, after a dot. */
  fraction?: number;
  /** A mark at the end, and its width at a height of 1. */
  mark?: { glyph: ReactNode; width: number };
}

/** A time in drawn digits, as large as the face allows. */
export function Readout({ id, pair, before, isShort, fraction, mark }: Props) {
  const widths = [TWO_DIGITS, SEPARATOR, TWO_DIGITS];
  if (before !== undefined) widths.push(TWO_DIGITS, SEPARATOR);
  if (fraction !== undefined) widths.push(SEPARATOR / 2, TWO_DIGITS / 2);
  if (mark) widths.push(mark.width);
  const units = widths.reduce((sum, width) => sum + width, GAP * (widths.length - 1));
  return (
    <div id={id} className="readout" style={{ '--units': units }}>
      {before !== undefined && (
        <>
          <TwoDigits value={before} isShort={isShort} />
          <ColonGlyph />
        </>
      )}
      <TwoDigits value={pair[0]} isShort={isShort && before === undefined} />
      <ColonGlyph />
      <TwoDigits value={pair[1]} />
      {fraction !== undefined && (
        <>
          <span className="readout-fraction">
            <DotGlyph />
          </span>
          <span className="readout-fraction">
            <TwoDigits value={fraction} />
          </span>
        </>
      )}
      {mark && <span className="readout-mark">{mark.glyph}</span>}
    </div>
  );
}
