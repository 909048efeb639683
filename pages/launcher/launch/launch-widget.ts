import type { WidgetTypeEntry } from '#common';
import type { WidgetHubDeskhost } from '#hub/presenter';
import { bridged } from '../../bridged-window.ts';
import { appActions, MenuNavigationMode } from '../../store/index.ts';

/** Opens a widget, or brings the newest one forward when there may be no more of its type. */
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
  // Elsewhere the main process gives it the focus once the menu has gone.
  if (platform === 'darwin') await windows.focus(newest.instanceId);
  else bridged.deskhost?.setWidgetFocusPending(newest.instanceId);
}
