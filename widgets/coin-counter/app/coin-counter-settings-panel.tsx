/*
 * Shows the settings as four dropdowns that read from and write to the settings store directly,
 * without a draft or a save step. The local helper field gives each dropdown its lock and its
 * change handler, so a new setting needs only a label, a value and options. Dealing new coins
 * after a change is left to the page.
 */
import { useFormatter } from '#i18n/widgets/coin-counter';
import { blurActiveElementWithin, SettingsDropdownField, SettingsPanel } from '#widgets/ui';
import { type CoinCounterSettings, settingsStore } from './stores.ts';

/**
 * The options run from 1 to this number: index 0 becomes 1 and index 14 becomes 15. An empty table
 * can't be chosen.
 */
const MAX_COINS = 15;

export interface CoinCounterSettingsPanelProps {
  isOpen: boolean;
  isWide: boolean;
  isBusy: boolean;
  onClose: (restoreFocus?: boolean) => void;
}

export function CoinCounterSettingsPanel({ isOpen, isWide, isBusy, onClose }: CoinCounterSettingsPanelProps) {
  const { formatMessage, formatNumber } = useFormatter();
  // While no currency is stored, 'us' is only displayed, not saved. Saving it here would make
  // useDefaultCurrency take it for the teacher's own choice.
  const { numberOfCoins, currency = 'us', coinSide, valueFormat } = settingsStore.useStore();

  /** The props that all fields share. */
  const field = <Name extends keyof CoinCounterSettings>(name: Name) => ({
    disabled: isBusy,
    // Name ties the value to the setting, so the handler of 'coinSide' accepts only a CoinSide.
    onChange: (value: CoinCounterSettings[Name]) => {
      // Holds the lock even if a dropdown reports a change while it is disabled. The update names
      // a single setting, such as { coinSide: 'heads' }.
      if (!isBusy) settingsStore.setState({ [name]: value });
    },
  });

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
        {...field('numberOfCoins')}
        label={formatMessage({ id: 'coinCounter.settings.numberOfCoins' })}
        value={numberOfCoins}
        options={Array.from({ length: MAX_COINS }, (_, index) => ({
          value: index + 1,
          label: formatNumber(index + 1),
        }))}
      />
      <SettingsDropdownField
        {...field('currency')}
        label={formatMessage({ id: 'coinCounter.settings.currency' })}
        value={currency}
        options={[
          { value: 'us', label: formatMessage({ id: 'coinCounter.settings.currency.us' }) },
          { value: 'euro', label: formatMessage({ id: 'coinCounter.settings.currency.euro' }) },
          { value: 'uk', label: formatMessage({ id: 'coinCounter.settings.currency.uk' }) },
        ]}
      />
      <SettingsDropdownField
        {...field('coinSide')}
        label={formatMessage({ id: 'coinCounter.settings.coinSide' })}
        value={coinSide}
        options={[
          { value: 'heads', label: formatMessage({ id: 'coinCounter.settings.coinSide.heads' }) },
          { value: 'tails', label: formatMessage({ id: 'coinCounter.settings.coinSide.tails' }) },
          { value: 'both', label: formatMessage({ id: 'coinCounter.settings.coinSide.both' }) },
        ]}
      />
      <SettingsDropdownField
        {...field('valueFormat')}
        label={formatMessage({ id: 'coinCounter.settings.valueFormat' })}
        value={valueFormat}
        options={[
          { value: 'coin-style', label: formatMessage({ id: 'coinCounter.settings.valueFormat.coinStyle' }) },
          { value: 'decimal-style', label: formatMessage({ id: 'coinCounter.settings.valueFormat.decimalStyle' }) },
        ]}
      />
    </SettingsPanel>
  );
}
