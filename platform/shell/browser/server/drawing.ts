import type { DrawnDesktop, DrawnView, DrawnWindow } from '#platform/shell/wire';
import type { DeskApplication } from '../application.ts';
import type { Desk } from '../desk/desk.ts';
import type { DeskView } from '../desk/view.ts';
import type { DeskWindow } from '../desk/window.ts';
import type { DeskMenus } from '../system/menus.ts';
import type { DeskPower } from '../system/power.ts';
import type { DeskTrays } from '../system/trays.ts';
import { asPicture } from './pictures.ts';

export interface Drawable {
  desk: Desk;
  application: DeskApplication;
  menus: DeskMenus;
  trays: DeskTrays;
  power: DeskPower;
}

/** What a frame needs to load a view's document. */
export type Frame = Pick<DrawnView, 'src' | 'name' | 'trusted'>;

export function drawDesktop({ desk, application, menus, trays, power }: Drawable): DrawnDesktop {
  return {
    platform: desk.platform,
    displays: desk.displays.all(),
    primaryDisplay: desk.displays.primary().id,
    dark: application.theme().dark,
    locked: power.locked,
    trays: trays.all().map(({ id, image, toolTip }) => ({ id, image: asPicture(image), toolTip })),
    applicationName: application.name,
    applicationMenu: menus.application,
    dockMenu: menus.dock,
    dockVisible: application.dockVisible() ?? false,
    applicationHidden: application.isHidden(),
  };
}

export function drawWindow(window: DeskWindow, frameOf: (view: DeskView) => Frame | undefined): DrawnWindow {
  const traits = window.traits();
  return {
    id: window.id,
    traits: { ...traits, icon: traits.icon && asPicture(traits.icon) },
    bounds: window.bounds(),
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
    ...(window.owner === 'browser' && { address: window.page.url() }),
    views: window.allViews().flatMap((view) => {
      const frame = frameOf(view);
      return frame ? [drawView(window, view, frame)] : [];
    }),
  };
}

function drawView(window: DeskWindow, view: DeskView, frame: Frame): DrawnView {
  const isPage = view === window.page;
  return {
    id: view.id,
    ...frame,
    load: view.loadNumber,
    ...(!isPage && { bounds: view.bounds() }),
    visible: view.visible() && (isPage || window.views().includes(view)),
    transparent: view.options.transparent ?? window.transparent,
  };
}
