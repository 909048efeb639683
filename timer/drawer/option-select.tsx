import type { MessageIdOf } from '#i18n';
import { type timerMessages, useFormatter } from '#i18n/timer';
import { EffectSelect } from '#webcommon';
import { englishLabel, type FileOption, getOptions, type OptionSetting } from '../settings/index.ts';
import type { TimerEvent } from '../store/index.ts';
import { useTimerApp, useTimerState } from '../timer-context.ts';

/** What the usage statistics hear of each choice. */
const told = {
  timerCelebration: ['celebrationSelected', 'celebration'],
  timerSound: ['soundSelected', 'sound'],
  endPhrase: ['endPhraseSelected', 'endPhrase'],
  stopwatchSound: ['soundSelected', 'sound'],
} as const satisfies Record<OptionSetting, readonly [TimerEvent, string]>;

interface Props {
  id: string;
  title: MessageIdOf<typeof timerMessages>;
  setting: OptionSetting;
  /** Lets the teacher hear or see what she has chosen. */
  onPreview: (choice: FileOption) => void;
}

/** A choice from a fixed list. */
export function OptionSelect({ id, title, setting, onPreview }: Props) {
  const formatter = useFormatter();
  const { timer } = useTimerApp();
  const chosen = useTimerState((state) => state[setting]);
  return (
    <EffectSelect
      id={id}
      title={formatter.formatMessage({ id: title })}
      options={getOptions(setting, formatter)}
      chosen={chosen}
      onChange={(choice) => {
        const [event, property] = told[setting];
        timer.applySettingChange({ [setting]: choice }, event, {
          [property]: englishLabel(setting, choice.fileName),
          // Both modes have a sound.
          ...(setting === 'stopwatchSound' && { mode: timer.state.appMode }),
        });
        onPreview(choice);
      }}
    />
  );
}
