import { SyncedStore, TelemetryPlugin, WidgetSDK, WindowPlugin } from '#hub/sdk';
import type { CoinRecord } from '../coins/coin-set.ts';
import type { CoinSide, Currency } from '../coins/coin-types.ts';
import type { ValueFormat } from '../coins/coin-value-format.ts';

/** Kept for each teacher, and the same in all coin counters. */
export interface CoinCounterSettings {
  numberOfCoins: number;
  /** Absent until it was chosen once. */
  currency?: Currency;
  coinSide: CoinSide;
  valueFormat: ValueFormat;
}

/** What lies on this window's table. */
export interface CoinCounterLocalState {
  coins: CoinRecord[];
  /** In the currency's main unit. */
  correctTotal: number;
  isFlipping: boolean;
  /** There is a set to look at. */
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

/** Which coins lie on the table, or will. */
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
