import { VisuallyHidden } from '#design';
import { useFormatter } from '#i18n/timer';
import { fromSeconds } from '../../time/index.ts';
import { useTimerApp } from '../../timer-context.ts';
import { ColonGlyph, SEPARATOR, TWO_DIGITS, TwoDigits } from '../glyphs/index.ts';
import { Readout } from '../readout.tsx';
import { AnalogDial } from './analog-dial.tsx';
import { CountdownControls, type CountdownProps } from './countdown-controls.tsx';
import { dialValue, spokenRest } from './dial.ts';
import './analog-timer.css';

/** The countdown on a dial of an hour: a finger on a minute sets it, and a sector shows what is left. */
export function AnalogTimer({ run, countdown }: CountdownProps) {
  const formatter = useFormatter();
  const { timer } = useTimerApp();
  const { hours, minutes, seconds } = fromSeconds(countdown.left);
  return (
    <div className="analog-face">
      <AnalogDial
        value={dialValue(countdown)}
        canPick={countdown.status === 'idle'}
        onPick={(minute) => timer.applySettingChange({ timerTime: fromSeconds(minute * 60) })}
      />
      <div className="analog-side">
        <div id="popover-analog-preset" className="analog-readout">
          <Readout widths={[TWO_DIGITS, SEPARATOR, TWO_DIGITS]}>
            {/* The dial holds no more than one hour. */}
            <TwoDigits value={hours > 0 ? 60 : minutes} />
            <ColonGlyph />
            <TwoDigits value={seconds} />
          </Readout>
        </div>
        <CountdownControls run={run} countdown={countdown} name="timer.ariaLabel.analogTimer" />
        <VisuallyHidden aria-live="polite">{spokenRest(countdown, formatter)}</VisuallyHidden>
      </div>
    </div>
  );
}
