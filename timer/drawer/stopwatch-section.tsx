import { useFormatter } from '#i18n/timer';
import { SettingSwitch } from '#webcommon';
import { useTimerApp, useTimerState } from '../timer-context.ts';
import { OptionSelect } from './option-select.tsx';
import { useSoundPreview } from './use-sound-preview.ts';

export function StopwatchSection() {
  const { formatMessage } = useFormatter();
  const { timer } = useTimerApp();
  const showsCentiseconds = useTimerState(({ showCentiseconds }) => showCentiseconds);
  return (
    <div className="settings-rows">
      <SettingSwitch
        id="centiseconds-toggle"
        label={formatMessage({ id: 'settings.centiseconds' })}
        checked={showsCentiseconds}
        onChange={(showCentiseconds) => timer.applySettingChange({ showCentiseconds })}
      />
      <OptionSelect
        id="stopwatch-sound-select"
        title="settings.sound"
        setting="stopwatchSound"
        onPreview={useSoundPreview()}
      />
    </div>
  );
}
