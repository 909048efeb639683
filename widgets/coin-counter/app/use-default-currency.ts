import { useEffect, useState } from 'react';
import { resolveDefaultCurrency } from '../coins/default-currency.ts';
import { sdk, settingsStore } from './stores.ts';

/**
 * Sets the currency of the teacher's country if she has never chosen one. The hub may report that the widget is ready
 * before the stored settings are loaded, or although that failed. Only after loading does an empty field mean "never
 * chosen".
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
