import { useFormatter } from '#i18n/timer';
import { PlayControls } from '../../controls/index.ts';
import { fromSeconds, spokenDuration } from '../../time/index.ts';
import { useTimerApp, useTimerState } from '../../timer-context.ts';
import { ColonGlyph, DotGlyph, SEPARATOR, TWO_DIGITS, TwoDigits } from '../glyphs/index.ts';
import { Readout } from '../readout.tsx';
import { useRun } from '../run/use-run.ts';
import { ThinRing } from '../thin-ring.tsx';
import type { Stopwatch } from './stopwatch.ts';
import { StopwatchRun } from './stopwatch-run.ts';

const WHOLE = [TWO_DIGITS, SEPARATOR, TWO_DIGITS];
const HOURS = [TWO_DIGITS, SEPARATOR];
/** Half as large as the others. */
const CENTISECONDS = [SEPARATOR / 2, TWO_DIGITS / 2];

export function StopwatchFace() {
  const formatter = useFormatter();
  const { formatMessage } = formatter;
  const { host } = useTimerApp();
  const sound = useTimerState(({ stopwatchSound }) => stopwatchSound.fileName);
  const showsCentiseconds = useTimerState(({ showCentiseconds }) => showCentiseconds);
  const [run, { status, elapsed }] = useRun<Stopwatch, StopwatchRun>((timer, ticks) => new StopwatchRun(timer, ticks));
  const time = fromSeconds(elapsed / 1000);
  const centiseconds = showsCentiseconds ? Math.floor(elapsed / 10) % 100 : 0;
  return (
    <div className="ring-face">
      <ThinRing />
      <Readout
        id="row-display-stopwatch"
        widths={[...(time.hours > 0 ? HOURS : []), ...WHOLE, ...(showsCentiseconds ? CENTISECONDS : [])]}
      >
        {time.hours > 0 && <TwoDigits value={time.hours} />}
        {time.hours > 0 && <ColonGlyph />}
        <TwoDigits value={time.minutes} />
        <ColonGlyph />
        <TwoDigits value={time.seconds} />
        {showsCentiseconds && (
          <>
            <span className="is-small">
              <DotGlyph />
            </span>
            <span className="is-small">
              <TwoDigits value={centiseconds} />
            </span>
          </>
        )}
      </Readout>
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
