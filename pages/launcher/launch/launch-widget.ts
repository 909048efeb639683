import type { WidgetTypeEntry } from '#common';
import type { WidgetHubDeskhost } from '#hub/presenter';
import { bridged } from '../../bridged-window.ts';
import { appActions, MenuNavigationMode } from '../../store/index.ts';

/** Opens a widget. If the maximum number of its type is open, brings the newest one to the front. */
export async function launchWidget(
  { widgets, windows }: Pick<WidgetHubDeskhost, 'widgets' | 'windows'>,
  { type, maximumInstances }: WidgetTypeEntry,
  platform: string,
): Promise<void> {
  const open = widgets.getAll().filter((widget) => widget.type === type);
  if (maximumInstances === undefined || open.length < maximumInstances) {
    const { menuNavigationMode } = appActions.store.getState().menu;
    const launchInput = menuNavigationMode === MenuNavigationMode.Keyboard ? 'keyboard' : 'pointer';
    await widgets.addOfType(type, { routeParams: { launchInput } });
    return;
  }
  const newest = open.reduce((one, other) => ((other.lastLoad ?? 0) >= (one.lastLoad ?? 0) ? other : one));
  // On other systems the main process gives it the focus once the menu has closed.
  if (platform === 'darwin') await windows.focus(newest.instanceId);
  else bridged.deskhost?.setWidgetFocusPending(newest.instanceId);
}
