import { TELEMETRY_CHANNEL, type TelemetryBridge } from '#bridge';
import type { PageHost } from '#platform/shell';
import { readArgument } from './arguments.ts';
import { createDeskhost } from './deskhost.ts';
import { createInkNativeBridge, createMessagingBridge, createPresenterBridge, createWidgetBridge } from './hub.ts';
import { startPageLog } from './page-log.ts';
import { drawTitleBarWhenAsked } from './title-bar.ts';

/**
 * Runs in every page of the suite before the page's own scripts, and adds the objects for communicating with the main
 * process. Which objects those are depends only on the process arguments and the system.
 */
export function installBridge(host: PageHost): void {
  const log = startPageLog(host);
  const telemetry: TelemetryBridge = { qvnTelemetryApiMethod: (call) => host.send(TELEMETRY_CHANNEL, call) };
  host.expose('qvnTelemetryApiKey', telemetry);
  host.expose('deskhost', createDeskhost(host, log));
  drawTitleBarWhenAsked(host.args);
  host.expose('qvnMessaging', createMessagingBridge(host));
  if (readArgument(host.args, 'widget-hub')) host.expose('qvnPresenter', createPresenterBridge(host));
  else host.expose('deskhostWidget', createWidgetBridge(host));
  if (host.platform === 'win32') host.expose('qvnInkNative', createInkNativeBridge(host));
}
