import { useEffect, useEffectEvent } from 'react';
import { menuEvents, type WindowEvent, type WindowEventChannel } from '#bridge';
import { ThirdPartyApp } from '#common';
import { appActions, UserProfileData } from '../store/index.ts';
import { useDeskhostMessages } from './deskhost-message.ts';

type MenuEvent = WindowEvent<typeof WindowEventChannel.MENU>;

const { menu, version, ztsource } = appActions;

/** How each message of the main process changes the page's store. */
const changes: { [Message in MenuEvent['msg']]?: (data: Extract<MenuEvent, { msg: Message }>['data']) => void } = {
  [menuEvents.OPEN_MENU[0]]: () => menu.setShowMenu(true),
  [menuEvents.OPEN_MENU_FOR_FOCUS_OR_RESTORE[0]]: () => {
    if (!appActions.store.getState().menu.isUserActive) menu.setShowMenu(true);
  },
  [menuEvents.ON_MENU_STATE_CHANGE[0]]: ({ isMenuOpen }) => menu.setShowMenu(isMenuOpen),
  [menuEvents.CLOSE_MENU[0]]: () => menu.setShowMenu(false),
  [menuEvents.TOGGLE_MENU[0]]: menu.toggleShowMenu,
  [menuEvents.APP_INSTALL_STATUS[0]]: ({ app, installed }) => {
    if (app === ThirdPartyApp.CORVELA) menu.setCorvelaInstalled(installed);
  },
  [menuEvents.APP_LAUNCH[0]]: ({ app }) => menu.setShowApp(app),
  [menuEvents.APP_VERSIONS[0]]: (versions) => version.setVersionState(JSON.stringify(versions)),
  [menuEvents.USER_PROFILE[0]]: (profile) => menu.setUserProfileData(new UserProfileData(profile)),
  [menuEvents.HID_PANEL_STATUS[0]]: ({ isConnected }) => menu.setHIDPanelStatus(isConnected),
  [menuEvents.ZT_SCREEN_PICKER_AVAILABLE_SOURCES[0]]: ztsource.setZTSourceState,
};

/** Applies the main process's messages to the page's store, and reports that the page is ready for them. */
export function useNativeMessages({ onMessageInterfaceReady }: { onMessageInterfaceReady: () => void }): void {
  useDeskhostMessages(({ msg, data }) => {
    if (Object.hasOwn(changes, msg)) changes[msg as MenuEvent['msg']]?.(data as never);
  });
  // Must come after all of the page's listeners, because the answer may be immediate.
  const announce = useEffectEvent(onMessageInterfaceReady);
  useEffect(() => announce(), []);
}
