import type { MessageIdOf } from '#i18n';
import { type timerMessages, useFormatter } from '#i18n/timer';
import { type EffectChoice, EffectSelect } from '#webcommon';
import { getOptions, type OptionSetting } from '../settings/index.ts';
import { useTimerApp, useTimerState } from '../timer-context.ts';

interface Props {
  id: string;
  title: MessageIdOf<typeof timerMessages>;
  setting: OptionSetting;
  /** Plays or shows the effect that the teacher has chosen. */
  onPreview: (choice: EffectChoice) => void;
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
        timer.applySettingChange({ [setting]: choice });
        onPreview(choice);
      }}
    />
  );
}
