import { type Browser, chromium } from 'playwright-core';

/** Features that Playwright switches off. The browser follows only the last `--disable-features`, so ours repeats it. */
export const disabledByPlaywright = [
  'AvoidUnnecessaryBeforeUnloadCheckSync',
  'DestroyProfileOnBrowserClose',
  'HttpsUpgrades',
  'HttpsFirstBalancedModeAutoEnable',
  'LensOverlay',
  'MediaRouter',
  'PaintHolding',
  'SuppressFullscreenFromUnfocusedView',
  'ThirdPartyStoragePartitioning',
  'AvoidCorsURLLoaderRestartOnRedirect',
  'TcpPortRandomizationWin',
  'OptimizationHints',
  'NetworkTimeServiceQuerying',
  'AimEnabled',
  'PreconnectToSearch',
  'msForceBrowserSignIn',
  'msEdgeUpdateLaunchServicesPreferredVersion',
];

/**
 * Suggestions below the address bar. The browser loads two pages for them with each window, also when no window is
 * shown. That costs more than two seconds of processor time, as much as the suite's own pages.
 */
export const addressSuggestions = ['WebUIOmniboxPopup', 'WebUIOmniboxAimPopup', 'WebUIOmniboxFullPopup'];

/** Arguments for a browser that Playwright starts for a test or a measurement. */
export function browserArguments(...more: readonly string[]): string[] {
  return [`--disable-features=${[...disabledByPlaywright, ...addressSuggestions].join()}`, ...more];
}

/** The installed browser, without a window. */
export function launchBrowser(...more: readonly string[]): Promise<Browser> {
  return chromium.launch({ executablePath: process.env.TESSARO_BROWSER, args: browserArguments(...more) });
}
