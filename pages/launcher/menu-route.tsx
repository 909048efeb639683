import { useMemo } from 'react';
import { bridged } from '../bridged-window.ts';
import { useDeskhostMessageHooks } from '../messages/index.ts';
import { LauncherApp, type LauncherAppProps } from './launcher-app.tsx';

/** Connects the launcher to the main process. Outside the suite its actions do nothing. */
export default function MenuRoute() {
  useDeskhostMessageHooks();
  const bindings = useMemo(bindToBridge, []);
  return <LauncherApp {...bindings} />;
}

function bindToBridge(): LauncherAppProps {
  const { deskhost } = bridged;
  return {
    onMessageInterfaceReady: () => deskhost?.messageInterfaceReady(),
    onFeatureFlagInterfaceReady: () => deskhost?.featureFlagInterfaceReady(),
    onHandleInput: () => deskhost?.enableEvents(),
    onIgnoreInput: () => deskhost?.disableEvents(),
    onMinimize: () => deskhost?.minimize(),
    openAboutWindow: () => deskhost?.openAboutWindow(),
    openExternalLink: (window, link) => deskhost?.openExternalLink(window, link),
    openProfileLink: (link) => deskhost?.openProfileLink(link),
    togglePanelSettings: () => deskhost?.togglePanelSettings(),
    localizationData: (texts) => deskhost?.localizationData(texts),
    getProcessPlatform: () => deskhost?.getProcessPlatform(),
    isAppInstalled: (app) => deskhost?.isAppInstalled(app),
    openScreenCapturePermissionWindow: () => deskhost?.openScreenCapturePermissionWindow(),
  };
}
