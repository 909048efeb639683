import { TavloScaleSelection, TavloTypography } from '#design';
import { useFormatter } from '#i18n/spinner';
import { EffectSelect, isCelebration, SettingSwitch } from '#webcommon';
import { ElementId } from '../element-id.ts';
import {
  type EffectChoice,
  getCelebrationOptions,
  getSoundOptions,
  SPIN_DURATIONS,
  type SpinnerSettings,
  selectedList,
} from '../model/index.ts';
import { useSpinnerApp, useSpinnerState } from '../spinner-context.ts';

const PREVIEW = 5000;

export function EditSettings() {
  const formatter = useFormatter();
  const { formatMessage } = formatter;
  const { host, spinner } = useSpinnerApp();
  const { id, settings } = useSpinnerState((state) => selectedList(state)!);

  function chooseCelebration(choice: EffectChoice): void {
    spinner.changeSetting('celebration', choice);
    spinner.telemetry.send('celebration', { celebrationSelected: choice.fileName });
    if (isCelebration(choice.fileName)) host.effects.celebrate(choice.fileName, PREVIEW);
    else host.effects.stop();
  }

  function chooseSound(choice: EffectChoice): void {
    host.sounds.pause(settings.sound.fileName);
    host.sounds.play(choice.fileName, { pausedByInputExcept: ['Enter', ' '] });
    spinner.changeSetting('sound', choice);
    spinner.telemetry.send('soundSelected', { soundSelected: choice.fileName });
  }

  const stops = SPIN_DURATIONS.map((value) => ({
    value,
    label: Number.isInteger(value) ? `${value}` : '',
    ariaLabel: `${value} ${formatMessage({ id: value === 0 ? 'editSettings.aria.secondDuration' : 'editSettings.aria.secondsDuration' })}`,
  }));

  return (
    <div data-testid="edit-settings-pwa-screen" className="settings-rows">
      <EffectSelect
        key={`celebration-${id}`}
        id={ElementId.celebrationSelect}
        title={formatMessage({ id: 'editSettings.celebration' })}
        options={getCelebrationOptions(formatter)}
        chosen={settings.celebration}
        onChange={chooseCelebration}
      />
      <EffectSelect
        key={`sound-${id}`}
        id={ElementId.soundSelect}
        title={formatMessage({ id: 'editSettings.sound' })}
        options={getSoundOptions(formatter)}
        chosen={settings.sound}
        onChange={chooseSound}
      />
      <div className="settings-scale">
        <TavloTypography variant="body">{formatMessage({ id: 'editSettings.spinDuration' })}</TavloTypography>
        <TavloScaleSelection
          id={ElementId.spinDuration}
          label={formatMessage({ id: 'editSettings.spinDuration' })}
          labelHidden
          scales={stops}
          value={settings.spinDuration}
          onChange={({ value }) => {
            spinner.changeSetting('spinDuration', value);
            spinner.telemetry.send('spinDuration', { spinDuration: value });
          }}
        />
      </div>
      <ListSwitch id={ElementId.displaySelection} setting="displaySelection" checked={settings.displaySelection} />
      <ListSwitch id={ElementId.noRepeat} setting="repeatSelection" checked={settings.repeatSelection} />
    </div>
  );
}

interface SwitchProps {
  id: string;
  setting: keyof SpinnerSettings & ('displaySelection' | 'repeatSelection');
  checked: boolean;
}

function ListSwitch({ id, setting, checked }: SwitchProps) {
  const { formatMessage } = useFormatter();
  const { spinner } = useSpinnerApp();
  const label = formatMessage({ id: `editSettings.${setting}` });
  const change = (isOn: boolean) => {
    spinner.changeSetting(setting, isOn);
    spinner.telemetry.send(setting, { [setting]: isOn });
  };
  return <SettingSwitch id={id} label={label} checked={checked} onChange={change} />;
}
