import type { TimerDuration } from '../../settings/index.ts';
import { ColonGlyph, DotGlyph, MERIDIEM, MeridiemGlyph, SEPARATOR, TWO_DIGITS, TwoDigits } from '../glyphs/index.ts';
import { Readout } from '../readout.tsx';
import { ThinRing } from '../thin-ring.tsx';

export interface ClockProps {
  time: TimerDuration;
  is24Hours: boolean;
  showsSeconds: boolean;
}

export function DigitalClock({ time, is24Hours, showsSeconds }: ClockProps) {
  const widths = [TWO_DIGITS, SEPARATOR, TWO_DIGITS];
  if (showsSeconds) widths.push(SEPARATOR / 2, TWO_DIGITS / 2);
  if (!is24Hours) widths.push(MERIDIEM * 0.3);
  return (
    <div className="ring-face digital-clock">
      <ThinRing />
      <Readout widths={widths}>
        <TwoDigits value={is24Hours ? time.hours : time.hours % 12 || 12} isShort={!is24Hours} />
        <ColonGlyph />
        <TwoDigits value={time.minutes} />
        {showsSeconds && (
          <>
            <span className="is-small">
              <DotGlyph />
            </span>
            <span className="is-small">
              <TwoDigits value={time.seconds} />
            </span>
          </>
        )}
        {!is24Hours && (
          <span className="is-smaller">
            <MeridiemGlyph half={time.hours >= 12 ? 'PM' : 'AM'} />
          </span>
        )}
      </Readout>
    </div>
  );
}
