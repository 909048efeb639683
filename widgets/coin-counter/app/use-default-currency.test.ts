// @vitest-environment jsdom
import { act, cleanup, renderHook } from '@testing-library/react';
import { afterEach, expect, test, vi } from 'vitest';
import { sdk, settingsStore } from './stores.ts';
import { useDefaultCurrency } from './use-default-currency.ts';

// The store and the SDK are shared by both cases, so their spies must be removed before the next
// one sets its own.
afterEach(() => {
  cleanup();
  vi.restoreAllMocks();
});

test.each([
  ['the default currency is saved if the settings have none', true, 'uk'],
  ["no default currency is saved if the settings can't be read", false, undefined],
])('%s', async (_, wasRead, chosen) => {
  vi.spyOn(settingsStore, 'hasSnapshot', 'get').mockReturnValue(wasRead);
  vi.spyOn(sdk.meta, 'get').mockReturnValue({ locale: 'en-GB' });
  // Applies the change to a copy, so the real store keeps its empty currency for the next case. If
  // the hook never writes, written stays undefined, as the second row expects.
  const write = vi.spyOn(settingsStore, 'updateState').mockImplementation((change) => {
    const settings = { ...settingsStore.getState() };
    change(settings);
    written = settings.currency;
  });
  let written: string | undefined;
  let tellReady = () => {};
  vi.spyOn(sdk, 'onReady').mockImplementation((callback) => {
    tellReady = () => callback({ instanceId: 'coin-counter-1' });
    return () => {};
  });

  // Being ready isn't enough while the widget isn't initialized. Only the rerender with true meets
  // the last condition, and 'en-GB' then leads to 'uk'.
  const { rerender } = renderHook(useDefaultCurrency, { initialProps: false });
  act(() => tellReady());
  expect(write).not.toHaveBeenCalled();
  rerender(true);
  expect(written).toBe(chosen);
});
