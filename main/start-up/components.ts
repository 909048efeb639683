import type { IdentityManager, SignOutManager } from '../account/index.ts';
import type { FeatureFlagManager } from '../features/index.ts';
import type { LoginItemManager } from '../login-item/index.ts';
import type { AppMenu, SystemTray } from '../menus/index.ts';
import type { VersionManager } from '../versions/index.ts';
import type { ZenthraManager, ZenthraWindow } from '../web-apps/index.ts';
import type { WindowManager } from '../windows/index.ts';
import type { StartupUrlHandler } from './startup-url-handler.ts';

/** What lives as long as the process. */
export interface Components {
  featureFlagManager: FeatureFlagManager;
  identityManager: IdentityManager;
  versionManager: VersionManager;
  signOutManager: SignOutManager;
  windowManager: WindowManager;
  zenthraManager: ZenthraManager;
  zenthraWindow: ZenthraWindow;
  appMenu: AppMenu;
  systemTray: SystemTray;
  loginItemManager: LoginItemManager;
  startupUrlHandler: StartupUrlHandler;
}
