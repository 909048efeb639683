import { useMemo } from 'react';
import { TavloInputSelect } from '#design';
import { useFormatter } from '#i18n/timer';
import { SettingSwitch } from '#webcommon';
import { TimerElementIds } from '../element-id.ts';
import { getTimeZoneList, OWN_TIME, type TimeZoneEntry } from '../settings/index.ts';
import { useTimerApp, useTimerState } from '../timer-context.ts';
import { FaceChoice } from './face-choice.tsx';

export function ClockSection() {
  const { formatMessage } = useFormatter();
  const { timer } = useTimerApp();
  const isAnalog = useTimerState(({ showAnalogClock }) => showAnalogClock);
  const showsSeconds = useTimerState(({ showSecFormat }) => showSecFormat);
  const is24Hours = useTimerState(({ show24HrsClockFormat }) => show24HrsClockFormat);
  return (
    <div className="settings-rows">
      <FaceChoice
        name={formatMessage({ id: 'aria.appmode.clock' })}
        ids={['clock_digital-radio-btn', 'clock_analog-radio-btn']}
        isAnalog={isAnalog}
        onChange={(showAnalogClock) => timer.applySettingChange({ showAnalogClock })}
      />
      <SettingSwitch
        id="second-toggle"
        label={formatMessage({ id: 'settings.clock.secondsHand' })}
        checked={showsSeconds}
        onChange={(showSecFormat) => timer.applySettingChange({ showSecFormat })}
      />
      <SettingSwitch
        id="24hours-toggle"
        label={formatMessage({ id: 'settings.clock.24Hours' })}
        checked={is24Hours}
        onChange={(show24HrsClockFormat) => timer.applySettingChange({ show24HrsClockFormat })}
      />
      <TimeZoneSelect />
    </div>
  );
}

/** A select with a search field. A name that isn't in the list selects the computer's own time zone. */
function TimeZoneSelect() {
  const formatter = useFormatter();
  const { timer } = useTimerApp();
  const { value } = useTimerState(({ timeZone }) => timeZone);
  const places = useMemo(() => getTimeZoneList(formatter), [formatter]);
  return (
    <TavloInputSelect<TimeZoneEntry>
      id={TimerElementIds.timeZone}
      selectLabel={formatter.formatMessage({ id: 'settings.clock.timeZone' })}
      options={places}
      value={places.find((place) => place.value === value) ?? null}
      onChange={(chosen) => {
        const timeZone = Array.isArray(chosen) || chosen.value === '' ? OWN_TIME : chosen;
        timer.applySettingChange({ timeZone });
      }}
    />
  );
}
