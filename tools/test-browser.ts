import { existsSync } from 'node:fs';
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

/**
 * Chromium’s headless shell where it is installed, else the browser itself. The shell has no code for windows, so a test
 * takes a quarter less of the processor's time. It can't take pictures of a page from inside, nor install an app.
 */
export function headlessBrowser(): string {
  const browser = process.env.TESSARO_BROWSER!;
  const shell = `${browser}-headless-shell`;
  return existsSync(shell) ? shell : browser;
}

export function launchBrowser(...more: readonly string[]): Promise<Browser> {
  return chromium.launch({ executablePath: headlessBrowser(), args: browserArguments(...more) });
}

/** The browser that people have, without a window. */
export function launchWholeBrowser(...more: readonly string[]): Promise<Browser> {
  return chromium.launch({ executablePath: process.env.TESSARO_BROWSER, args: browserArguments(...more) });
}
