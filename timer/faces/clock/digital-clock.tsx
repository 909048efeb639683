import type { TimerDuration } from '../../settings/index.ts';
import { MERIDIEM, MeridiemGlyph } from '../glyphs/index.ts';
import { Readout } from '../readout.tsx';
import { ThinRing } from '../thin-ring.tsx';

export interface ClockProps {
  time: TimerDuration;
  is24Hours: boolean;
  showsSeconds: boolean;
}

export function DigitalClock({ time: { hours, minutes, seconds }, is24Hours, showsSeconds }: ClockProps) {
  const half = <MeridiemGlyph half={hours >= 12 ? 'PM' : 'AM'} />;
  return (
    <div className="ring-face digital-clock">
      <ThinRing />
      <Readout
        pair={[is24Hours ? hours : hours % 12 || 12, minutes]}
        isShort={!is24Hours}
        fraction={showsSeconds ? seconds : undefined}
        // The height that `faces.css` sets.
        mark={is24Hours ? undefined : { glyph: half, width: MERIDIEM * 0.3 }}
      />
    </div>
  );
}
