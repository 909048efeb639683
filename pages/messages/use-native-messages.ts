import { useEffect, useEffectEvent } from 'react';
import { menuEvents, type WindowEvent, type WindowEventChannel } from '#bridge';
import { ThirdPartyApp } from '#common';
import { appActions, UserProfileData } from '../store/index.ts';
import { useDeskhostMessages } from './deskhost-message.ts';

/** Lets the main process's messages change the page's store, and tells it that the page listens now. */
export function useNativeMessages({ onMessageInterfaceReady }: { onMessageInterfaceReady: () => void }): void {
  useDeskhostMessages((event) => applyMenuEvent(event as WindowEvent<typeof WindowEventChannel.MENU>));
  // After every listener of the page, since the answer may be prompt.
  const announce = useEffectEvent(onMessageInterfaceReady);
  useEffect(() => announce(), []);
}

function applyMenuEvent({ msg, data }: WindowEvent<typeof WindowEventChannel.MENU>): void {
  const { menu, version } = appActions;
  switch (msg) {
    case menuEvents.OPEN_MENU[0]:
    case menuEvents.OPEN_MENU_FOR_FOCUS_OR_RESTORE[0]:
      return menu.setShowMenu(true);
    case menuEvents.ON_MENU_STATE_CHANGE[0]:
      return menu.setShowMenu(data.isMenuOpen);
    case menuEvents.CLOSE_MENU[0]:
      return menu.setShowMenu(false);
    case menuEvents.TOGGLE_MENU[0]:
      return menu.toggleShowMenu();
    case menuEvents.APP_INSTALL_STATUS[0]:
      if (data.app === ThirdPartyApp.CORVELA) menu.setCorvelaInstalled(data.installed);
      return;
    case menuEvents.APP_LAUNCH[0]:
      return menu.setShowApp(data.app);
    case menuEvents.APP_VERSIONS[0]:
      return version.setVersionState(JSON.stringify(data));
    case menuEvents.USER_PROFILE[0]:
      return menu.setUserProfileData(new UserProfileData(data));
    case menuEvents.HID_PANEL_STATUS[0]:
      return menu.setHIDPanelStatus(data.isConnected);
  }
}
