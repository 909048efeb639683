import type { DrawnDesktop, DrawnView, DrawnWindow } from '#platform/shell/wire';
import type { SuiteApplication } from '../application.ts';
import type { DesktopState } from '../desktop/desktop-state.ts';
import type { VirtualView } from '../desktop/view.ts';
import type { VirtualWindow } from '../desktop/window.ts';
import type { DeveloperTools } from '../system/developer-tools.ts';
import type { VirtualMenus } from '../system/menus.ts';
import type { VirtualPower } from '../system/power.ts';
import type { SystemBrowser } from '../system/system-browser.ts';
import { systemTexts } from '../system/system-texts.ts';
import type { VirtualTrays } from '../system/trays.ts';
import { toDataUrl } from './pictures.ts';

export interface Drawable {
  desktop: DesktopState;
  browser: SystemBrowser;
  developerTools: DeveloperTools;
  application: SuiteApplication;
  menus: VirtualMenus;
  trays: VirtualTrays;
  power: VirtualPower;
}

/** The properties that a frame needs to load a view's document. */
export type Frame = Pick<DrawnView, 'src' | 'name' | 'trusted'>;

export function drawDesktop({ desktop, application, menus, trays, power }: Drawable): DrawnDesktop {
  return {
    platform: desktop.platform,
    language: application.locale(),
    displays: desktop.displays.all(),
    primaryDisplay: desktop.displays.primary().id,
    dark: application.systemDark,
    applicationDark: application.theme().dark,
    locked: power.locked,
    trays: trays.all().map(({ id, image, toolTip }) => ({ id, image: toDataUrl(image), toolTip })),
    browserName: systemTexts(application.preferredLanguages()).browser,
    applicationName: application.name,
    applicationVersion: application.version,
    applicationIcon: application.icon,
    applicationMenu: menus.application,
    dockMenu: menus.dock,
    devicesMenu: menus.devices,
    dockVisible: application.dockVisible() ?? false,
    notification: application.notification,
  };
}

export function drawWindow(
  window: VirtualWindow,
  { application, browser, developerTools }: Drawable,
  frameOf: (view: VirtualView) => Frame | undefined,
): DrawnWindow {
  const traits = window.traits();
  const icon = traits.icon ? toDataUrl(traits.icon) : window.isOfSuite ? application.icon : undefined;
  return {
    id: window.id,
    traits: { ...traits, icon },
    bounds: window.bounds(),
    animated: window.animated,
    frame: window.frame,
    transparent: window.transparent,
    visible: window.visible,
    minimized: window.isMinimized(),
    maximized: window.isMaximized(),
    fullScreen: window.isFullScreen(),
    focused: window.isFocused(),
    flashing: window.flashing,
    modal: window.modal,
    parent: window.parentId,
    blocked: window.blocked,
    owner: window.owner,
    ...(window.owner === 'browser' && { address: window.page.url(), canGoBack: browser.canGoBack(window) }),
    ...(window.owner === 'developer-tools' && { log: developerTools.logOf(window) }),
    views: window.allViews().flatMap((view) => {
      const frame = frameOf(view);
      return frame ? [drawView(window, view, frame)] : [];
    }),
  };
}

function drawView(window: VirtualWindow, view: VirtualView, frame: Frame): DrawnView {
  const isPage = view === window.page;
  return {
    id: view.id,
    ...frame,
    load: view.loadNumber,
    ...(!isPage && { bounds: view.bounds() }),
    visible: view.visible() && (isPage || window.views().includes(view)),
    transparent: view.options.transparent ?? window.transparent,
    zoom: view.zoom(),
    backgroundColor: view.options.backgroundColor,
  };
}
