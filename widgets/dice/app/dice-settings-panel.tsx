/*
 * Renders the panel in which the number and colour of the dice are chosen. Both values come from
 * `settingsStore` and a choice goes straight back to it, so there is no save step. A throw in
 * progress blocks changes, and a new value reaches the table only when `useRoll` copies it at the
 * next throw.
 */
import { useFormatter } from '#i18n/widgets/dice';
import { blurActiveElementWithin, SettingsDropdownField, SettingsPanel } from '#widgets/ui';
import { type DiceSettings, settingsStore } from './stores.ts';

/**
 * `dicePalette` has as many colours. A ninth die would find none there and stay white.
 */
const MAX_DICE = 8;

export interface DiceSettingsPanelProps {
  isOpen: boolean;
  isWide: boolean;
  isRolling: boolean;
  onClose: (restoreFocus?: boolean) => void;
}

export function DiceSettingsPanel({ isOpen, isWide, isRolling, onClose }: DiceSettingsPanelProps) {
  const { formatMessage, formatNumber } = useFormatter();
  const { numberOfDice, colorMode } = settingsStore.useStore();
  // The fields are disabled during a roll as well. This check also drops a change that still
  // arrives then.
  const change = (settings: Partial<DiceSettings>) => {
    if (!isRolling) settingsStore.setState(settings);
  };
  // Index 0 takes the singular, as in "1 die", and index 1 the plural, as in "2 dice".
  const [die, dice] = [formatMessage({ id: 'dice.settings.die' }), formatMessage({ id: 'dice.settings.dice' })];
  return (
    <SettingsPanel
      isOpen={isOpen}
      isWide={isWide}
      title={formatMessage({ id: 'settings.title' })}
      closeLabel={formatMessage({ id: 'settings.closeLabel' })}
      onClose={onClose}
      blurActiveElementWithin={blurActiveElementWithin}
    >
      <SettingsDropdownField
        label={formatMessage({ id: 'dice.settings.numberOfDice' })}
        value={numberOfDice}
        disabled={isRolling}
        options={Array.from({ length: MAX_DICE }, (_, index) => ({
          value: index + 1,
          label: `${formatNumber(index + 1)} ${index === 0 ? die : dice}`,
        }))}
        onChange={(numberOfDice) => change({ numberOfDice })}
      />
      <SettingsDropdownField
        label={formatMessage({ id: 'dice.settings.diceColor' })}
        value={colorMode}
        disabled={isRolling}
        options={[
          { value: 'white', label: formatMessage({ id: 'dice.settings.color.white' }) },
          { value: 'color', label: formatMessage({ id: 'dice.settings.color.color' }) },
        ]}
        onChange={(colorMode) => change({ colorMode })}
      />
    </SettingsPanel>
  );
}
