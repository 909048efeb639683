import { useFormatter } from '#i18n/timer';
import { PlayControls } from '../../controls/index.ts';
import { fromSeconds, spokenDuration } from '../../time/index.ts';
import { useTimerApp, useTimerState } from '../../timer-context.ts';
import { Readout } from '../readout.tsx';
import { useRun } from '../run/use-run.ts';
import { ThinRing } from '../thin-ring.tsx';
import type { Stopwatch } from './stopwatch.ts';
import { StopwatchRun } from './stopwatch-run.ts';

export function StopwatchFace() {
  const formatter = useFormatter();
  const { formatMessage } = formatter;
  const { host } = useTimerApp();
  const sound = useTimerState(({ stopwatchSound }) => stopwatchSound.fileName);
  const [run, { status, elapsed, step }] = useRun<Stopwatch, StopwatchRun>(
    (timer, ticks) => new StopwatchRun(timer, ticks),
  );
  const time = fromSeconds(elapsed / 1000);
  const showsCentiseconds = step < 1000;
  const centiseconds = showsCentiseconds ? Math.floor(elapsed / 10) % 100 : 0;
  return (
    <div className="ring-face">
      <ThinRing />
      <Readout
        id="row-display-stopwatch"
        before={time.hours || undefined}
        pair={[time.minutes, time.seconds]}
        fraction={showsCentiseconds ? centiseconds : undefined}
      />
      <PlayControls
        status={status}
        name={formatMessage({ id: 'aria.appmode.stopwatch' })}
        spokenTime={() => spokenDuration({ ...time, centiseconds }, formatter)}
        announcements={{
          play: formatMessage({ id: 'stopwatch.aria.stopwatchPlay' }),
          pause: formatMessage({ id: 'stopwatch.aria.stopwatchPause' }),
          reset: formatMessage({ id: 'stopwatch.aria.stopwatchReset' }),
        }}
        run={run}
        onPress={() => host.sounds.play(sound)}
      />
    </div>
  );
}
