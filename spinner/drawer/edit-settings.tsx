import { TavloScaleSelection, TavloTypography } from '#design';
import { useFormatter } from '#i18n/spinner';
import { type EffectChoice, EffectSelect, isCelebration, SettingSwitch } from '#webcommon';
import {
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
    if (isCelebration(choice.fileName)) host.effects.celebrate(choice.fileName, PREVIEW);
    else host.effects.stop();
  }

  function chooseSound(choice: EffectChoice): void {
    host.sounds.pause(settings.sound.fileName);
    host.sounds.play(choice.fileName, { pausedByInputExcept: ['Enter', ' '] });
    spinner.changeSetting('sound', choice);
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
        id="settings-celebration-dropdown"
        title={formatMessage({ id: 'editSettings.celebration' })}
        options={getCelebrationOptions(formatter)}
        chosen={settings.celebration}
        onChange={chooseCelebration}
      />
      <EffectSelect
        key={`sound-${id}`}
        id="settings-sound-dropdown"
        title={formatMessage({ id: 'editSettings.sound' })}
        options={getSoundOptions(formatter)}
        chosen={settings.sound}
        onChange={chooseSound}
      />
      <div className="settings-scale">
        <TavloTypography variant="body">{formatMessage({ id: 'editSettings.spinDuration' })}</TavloTypography>
        <TavloScaleSelection
          id="spin-duration"
          label={formatMessage({ id: 'editSettings.spinDuration' })}
          labelHidden
          scales={stops}
          value={settings.spinDuration}
          onChange={({ value }) => spinner.changeSetting('spinDuration', value)}
        />
      </div>
      <ListSwitch id="display-selection" setting="displaySelection" />
      <ListSwitch id="no-repeat" setting="repeatSelection" />
    </div>
  );
}

/** The names of the boolean settings. */
type Switched = {
  [Key in keyof SpinnerSettings]: SpinnerSettings[Key] extends boolean ? Key : never;
}[keyof SpinnerSettings];

interface SwitchProps {
  id: string;
  setting: Switched;
}

function ListSwitch({ id, setting }: SwitchProps) {
  const { formatMessage } = useFormatter();
  const { spinner } = useSpinnerApp();
  const isOn = useSpinnerState((state) => selectedList(state)!.settings[setting]);
  return (
    <SettingSwitch
      id={id}
      label={formatMessage({ id: `editSettings.${setting}` })}
      checked={isOn}
      onChange={(value) => spinner.changeSetting(setting, value)}
    />
  );
}
