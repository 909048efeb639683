import { useEffect, useState } from 'react';
import { resolveDefaultCurrency } from '../coins/default-currency.ts';
import { sdk, settingsStore } from './stores.ts';

/**
 * Chooses the money of the teacher's country, once. The hub may call the widget ready before the stored settings are
 * here, or they can't be read: an empty field means "never chosen" only after they were.
 */
export function useDefaultCurrency(isWidgetInitialized: boolean): void {
  const [isReady, setReady] = useState(false);
  useEffect(() => sdk.onReady(() => setReady(true)), []);

  useEffect(() => {
    if (!isReady || !isWidgetInitialized || !settingsStore.hasSnapshot || settingsStore.getState().currency) return;
    settingsStore.updateState((settings) => {
      settings.currency = resolveDefaultCurrency(sdk.meta.get().locale);
    });
  }, [isReady, isWidgetInitialized]);
}
