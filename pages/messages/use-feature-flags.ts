/*
 * Keeps the store's feature flags in step with the main process and can log them. Changes arrive
 * one flag at a time as window messages.
 */
import { useEffect, useEffectEvent } from 'react';
import { IpcChannel } from '#bridge';
import { appActions, useAppStore } from '../store/index.ts';
import { useDeskhostMessages } from './deskhost-message.ts';

/** Requests all feature flags from the main process, and keeps those in the page's store up to date. */
export function useFeatureFlags({ onFeatureFlagInterfaceReady }: { onFeatureFlagInterfaceReady: () => void }): void {
  useDeskhostMessages(({ msg, data }) => {
    if (msg === IpcChannel.FEATURE_FLAG_CHANGED) appActions.featureFlags.setFlag(data.feature, data.enabled);
  });
  const announce = useEffectEvent(onFeatureFlagInterfaceReady);
  // Effects run in the order of their hooks, so the listener above is in place before the flags
  // are requested.
  useEffect(() => announce(), []);
}

export function useFeatureFlagsLogger(): void {
  const flags = useAppStore((state) => state.featureFlags);
  const logLoaded = useEffectEvent(() => console.log(describe('LOADED', flags)));
  useEffect(() => logLoaded(), []);
  // Runs after the first render, too, so the log starts with LOADED and then UPDATED.
  useEffect(() => console.log(describe('UPDATED', flags)), [flags]);
}

function describe(change: string, flags: object): string {
  return `Feature flags ${change}:\n${JSON.stringify(flags, null, 2)}`;
}
