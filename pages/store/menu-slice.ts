/*
 * Keeps the state of the launcher's bar, its three popups, the tool to start and the signed-in
 * teacher. Callers change it through the slice's `actions`, which write to the slice's own store;
 * `StoreSlice` then copies the new state into the page's store under the slice's field. An update
 * is merged, so fields that an action doesn't name keep their value. The bar and its popups depend
 * on each other: closing the bar closes the popups, and toggling one popup open closes the other
 * two.
 */
import type { UserProfileData as SentProfile } from '#bridge';
import { Tool } from '#common';
import { StoreSlice } from './store-slice.ts';

/** Whether the teacher uses the keyboard or the pointer in the launcher. */
export const MenuNavigationMode = { Keyboard: 'Keyboard', Pointer: 'Pointer' } as const;
export type MenuNavigationMode = (typeof MenuNavigationMode)[keyof typeof MenuNavigationMode];

/** The signed-in teacher. */
export class UserProfileData {
  readonly userId: string | undefined;
  readonly displayName: string | undefined;
  readonly email: string | undefined;
  readonly presignedUrl: string | undefined;

  /**
   * The bridge spells the last field `preSignedUrl` and this class `presignedUrl`, so the name
   * changes here.
   */
  constructor({ userId, displayName, email, preSignedUrl }: SentProfile) {
    this.userId = userId;
    this.displayName = displayName;
    this.email = email;
    this.presignedUrl = preSignedUrl;
  }
}

export interface MenuState {
  /** Whether the launcher's bar is open. Other pages keep a copy of this. */
  showMenu: boolean;
  showUserMenu: boolean;
  showMoreMenu: boolean;
  showAppsMenu: boolean;
  /** The tool to start. */
  showApp: Tool;
  menuNavigationMode: MenuNavigationMode;
  /** Whether a pointer is pressed in the drawing layer. */
  isUserActive: boolean;
  isCorvelaInstalled: boolean;
  isHIDPanelConnected: boolean;
  userProfileData: UserProfileData | undefined;
}

export const menuDefaults: MenuState = {
  showMenu: true,
  showUserMenu: false,
  showMoreMenu: false,
  showAppsMenu: false,
  showApp: Tool.AppNone,
  menuNavigationMode: MenuNavigationMode.Pointer,
  isUserActive: false,
  isCorvelaInstalled: false,
  isHIDPanelConnected: false,
  userProfileData: undefined,
};

const popups = ['showUserMenu', 'showMoreMenu', 'showAppsMenu'] as const;
type Popup = (typeof popups)[number];

/**
 * Spread into an update that must close the popups. A name added to `popups` needs an entry here
 * too, or that popup stays open beside the others.
 */
const closedPopups = { showUserMenu: false, showMoreMenu: false, showAppsMenu: false };

export class MenuSlice extends StoreSlice<'menu', MenuState> {
  readonly actions = {
    setShowMenu: (showMenu: boolean) => {
      // An update notifies subscribers even if the value is the same, so an unchanged value stops
      // here.
      if (this.store.getState().showMenu === showMenu) return;
      // The popups close in the same update as the bar, so subscribers get one change. With
      // `showMenu` true, the spread receives `false`, which adds no fields, and the popups stay as
      // they are.
      this.store.setState({ showMenu, ...(!showMenu && closedPopups) });
    },
    toggleShowMenu: () => this.actions.setShowMenu(!this.store.getState().showMenu),
    setShowUserMenu: (showUserMenu: boolean) => this.store.setState({ showUserMenu }),
    toggleShowUserMenu: () => this.#toggle('showUserMenu'),
    setShowMoreMenu: (showMoreMenu: boolean) => this.store.setState({ showMoreMenu }),
    toggleShowMoreMenu: () => this.#toggle('showMoreMenu'),
    setShowAppsMenu: (showAppsMenu: boolean) => this.store.setState({ showAppsMenu }),
    toggleShowAppsMenu: () => this.#toggle('showAppsMenu'),
    setShowApp: (showApp: Tool) => this.store.setState({ showApp }),
    resetShowApp: () => this.store.setState({ showApp: Tool.AppNone }),
    setMenuNavigationMode: (menuNavigationMode: MenuNavigationMode) => this.store.setState({ menuNavigationMode }),
    setUserActive: (isUserActive: boolean) => this.store.setState({ isUserActive }),
    setCorvelaInstalled: (isCorvelaInstalled: boolean) => this.store.setState({ isCorvelaInstalled }),
    setUserProfileData: (userProfileData: UserProfileData) => this.store.setState({ userProfileData }),
    setHIDPanelStatus: (isHIDPanelConnected: boolean) => this.store.setState({ isHIDPanelConnected }),
  };

  /** Opens or closes a popup. Opening one closes the others. */
  #toggle(popup: Popup): void {
    const opens = !this.store.getState()[popup];
    // The order counts: the spread closes all three, then the computed key sets the chosen one.
    // With the user menu open, toggling `showAppsMenu` writes user false, more false and apps
    // true. Toggling it again writes just `showAppsMenu: false`.
    this.store.setState({ ...(opens && closedPopups), [popup]: opens });
  }
}
