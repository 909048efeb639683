import { useFormatter } from '#i18n/timer';
import { useTimerApp, useTimerState } from '../timer-context.ts';
import { FaceChoice } from './face-choice.tsx';
import { OptionSelect } from './option-select.tsx';
import { useSoundPreview } from './use-sound-preview.ts';

/** Settings of the countdown: its face, and what happens at its end. */
export function TimerSection() {
  const { formatMessage } = useFormatter();
  const { timer } = useTimerApp();
  const isAnalog = useTimerState(({ showTimerClockType }) => showTimerClockType);
  const previewSound = useSoundPreview();
  return (
    <div className="settings-rows">
      <FaceChoice
        name={formatMessage({ id: 'aria.appmode.timer' })}
        ids={['timer_digital-radio-btn', 'timer_analog-radio-btn']}
        isAnalog={isAnalog}
        onChange={(showTimerClockType) => timer.applySettingChange({ showTimerClockType })}
      />
      <OptionSelect
        id="celebration-select"
        title="settings.timer.celebration"
        setting="timerCelebration"
        onPreview={() => timer.celebrate()}
      />
      <OptionSelect id="sounds-select" title="settings.sound" setting="timerSound" onPreview={previewSound} />
      <OptionSelect
        id="end-phrase-select"
        title="settings.timer.endPhrase"
        setting="endPhrase"
        onPreview={() => timer.showEndPhrase()}
      />
    </div>
  );
}
