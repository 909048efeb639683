import { join, sep } from 'node:path';
import { pathToFileURL } from 'node:url';
import { gatedIpc } from '#bridge';
import { BUILT_IN_WIDGET_TYPES } from '#common';
import {
  createWidgetSettingsHub,
  createWidgetSettingsResolver,
  TelemetryHubPlugin,
  WidgetSettingsPersistence,
} from '#hub';
import { WidgetHubMain, WidgetWindowManager } from '#hub/desktop';
import { shell } from '#platform/shell';
import { openPageLink } from '../../links/index.ts';
import { SignInStorage, UserProfileStorage, WidgetSettingsStorage } from '../../storage/index.ts';
import { telemetryGenerator } from '../../telemetry/index.ts';
import { LocaleHelper } from '../locale-helper.ts';
import { hubPlacement } from '../placement/index.ts';
import { distFolder } from '../suite-page.ts';

/** Minimum time for which a widget's splash screen is visible. */
const MINIMUM_SPLASH_DURATION = 750;

/** Creates the widget hub of a menu window, with the suite's widgets and the signed-in teacher's settings. */
export function createWidgetHub(): WidgetHubMain {
  const settings = new WidgetSettingsPersistence({
    signIn: SignInStorage.getInstance(),
    userProfile: UserProfileStorage.getInstance(),
    widgetSettings: WidgetSettingsStorage.getInstance(),
  });
  const telemetry = new TelemetryHubPlugin({
    onTrack: ({ eventName, properties, widgetInstanceId, timestamp }) =>
      telemetryGenerator.track(eventName, {
        ...properties,
        widget_instance_id: widgetInstanceId,
        widget_timestamp: timestamp,
      }),
  });
  const rendererBaseUrl = pathToFileURL(join(distFolder(), sep)).href;
  return new WidgetHubMain({
    ipc: gatedIpc,
    placement: hubPlacement,
    widgetTypes: BUILT_IN_WIDGET_TYPES,
    autoDestroyOnQuit: false,
    rendererBaseUrl,
    minimumSplashDurationMs: MINIMUM_SPLASH_DURATION,
    createWidgetWindows: (options) =>
      new WidgetWindowManager({
        ...options,
        splashUrl: new URL('splash/index.html', rendererBaseUrl).href,
        openExternalUrl: openPageLink,
      }),
    initialLocale: currentLocale(),
    resolvePersistenceBackend: createWidgetSettingsResolver(settings),
    plugins: [telemetry, createWidgetSettingsHub(settings)],
  });
}

export function currentLocale(): string {
  const { platform, application } = shell();
  return platform === 'darwin' ? application.locale() : LocaleHelper.getInstance().getLocale();
}
