import { SyncedStore, TelemetryPlugin, WidgetSDK, WindowPlugin } from '#hub/sdk';
import type { CoinRecord } from '../coins/coin-set.ts';
import type { CoinSide, Currency } from '../coins/coin-types.ts';
import type { ValueFormat } from '../coins/coin-value-format.ts';

/** Settings of a teacher. All coin counters share them. */
export interface CoinCounterSettings {
  numberOfCoins: number;
  /** Missing until the teacher has chosen one. */
  currency?: Currency;
  coinSide: CoinSide;
  valueFormat: ValueFormat;
}

/** The state of this window's table. */
export interface CoinCounterLocalState {
  coins: CoinRecord[];
  /** In the currency's main unit. */
  correctTotal: number;
  isFlipping: boolean;
  /** There is a set of coins on the table. */
  showingCoins: boolean;
}

export const settingsStore = new SyncedStore<CoinCounterSettings>({
  channel: 'widget-settings:coin-counter',
  persist: true,
  defaultState: { numberOfCoins: 6, coinSide: 'both', valueFormat: 'decimal-style' },
});

export const localStore = new SyncedStore<CoinCounterLocalState>({
  channel: 'coin-counter:local',
  localOnly: true,
  defaultState: { coins: [], correctTotal: 0, isFlipping: false, showingCoins: false },
});

export const telemetryPlugin = new TelemetryPlugin();
export const windowPlugin = new WindowPlugin();

export const sdk = new WidgetSDK({
  name: 'Coin Counter',
  debug: true,
  plugins: [settingsStore, localStore, telemetryPlugin, windowPlugin],
});

/** What determines a new set of coins. */
export interface CoinChoice {
  numberOfCoins: number;
  currency: Currency;
  coinSide: CoinSide;
}

export function chosenCoins({ numberOfCoins, currency = 'us', coinSide } = settingsStore.getState()): CoinChoice {
  return { numberOfCoins, currency, coinSide };
}

export function sameChoice(one: CoinChoice, other: CoinChoice): boolean {
  return (
    one.numberOfCoins === other.numberOfCoins && one.currency === other.currency && one.coinSide === other.coinSide
  );
}
