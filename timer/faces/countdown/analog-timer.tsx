import { VisuallyHidden } from '#design';
import { useFormatter } from '#i18n/timer';
import { controlsIn, focusElement } from '#webcommon';
import { TimerElementIds } from '../../element-id.ts';
import { fromSeconds } from '../../time/index.ts';
import { useTimerApp } from '../../timer-context.ts';
import { Readout } from '../readout.tsx';
import { AnalogDial } from './analog-dial.tsx';
import { CountdownControls, type CountdownProps } from './countdown-controls.tsx';
import { dialValue, spokenRest } from './dial.ts';
import './analog-timer.css';

/**
 * The countdown on a dial of 60 minutes. The teacher sets a minute by touching it, and a sector shows the time left.
 */
export function AnalogTimer({ run, countdown }: CountdownProps) {
  const formatter = useFormatter();
  const { timer, host } = useTimerApp();
  const { hours, minutes, seconds } = fromSeconds(countdown.left);
  return (
    <div className="analog-face">
      <AnalogDial
        value={dialValue(countdown)}
        canPick={countdown.status === 'idle'}
        onPick={(minute) => timer.applySettingChange({ timerTime: fromSeconds(minute * 60) })}
        onSlide={(minute) => run.edit(() => fromSeconds(minute * 60))}
        onRelease={() => run.keep()}
        onLeave={host.kind === 'panel' ? focusPlayButton : undefined}
      />
      <div className="analog-side">
        <div id="popover-analog-preset" className="analog-readout">
          <Readout before={hours || undefined} pair={[minutes, seconds]} isShort={hours > 0} />
        </div>
        <CountdownControls run={run} countdown={countdown} name="timer.ariaLabel.analogTimer" />
        <VisuallyHidden aria-live="polite">{spokenRest(countdown, formatter)}</VisuallyHidden>
      </div>
    </div>
  );
}

/** Waits for the page's update, because the button is disabled while the set time is zero. */
function focusPlayButton(): void {
  setTimeout(() => focusElement(controlsIn([TimerElementIds.play, TimerElementIds.pause])[0]));
}
