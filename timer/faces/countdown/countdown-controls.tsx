import { useFormatter } from '#i18n/timer';
import { PlayControls } from '../../controls/index.ts';
import { fromSeconds, spokenDuration } from '../../time/index.ts';
import type { Countdown } from './countdown.ts';
import type { CountdownRun } from './countdown-run.ts';

export interface CountdownProps {
  run: CountdownRun;
  countdown: Countdown;
}

interface Props extends CountdownProps {
  name: 'timer.ariaLabel.digitalTimer' | 'timer.ariaLabel.analogTimer';
  canPlay?: boolean;
}

export function CountdownControls({ run, countdown, name, canPlay }: Props) {
  const formatter = useFormatter();
  const { formatMessage } = formatter;
  return (
    <PlayControls
      status={countdown.status}
      name={formatMessage({ id: name })}
      spokenTime={() => spokenDuration(fromSeconds(countdown.left), formatter)}
      canPlay={canPlay ?? countdown.setTime > 0}
      announcements={{
        play: formatMessage({ id: 'timer.aira.timerPlay' }),
        pause: formatMessage({ id: 'timer.aira.timerPause' }),
        reset: formatMessage({ id: 'timer.aira.timerReset' }),
      }}
      run={run}
    />
  );
}
