import { WidgetHubDeskhost } from '../widget-hub-deskhost.ts';

/** The launcher's one way to the hub. Only the hub window's page can load this module: others have no bridge for it. */
export const launcherHub = new WidgetHubDeskhost({ name: 'Quilvane Tessaro Widget Hub' });
