import { URL_SCHEME } from '#common';
import { IdentityManager, SignOutManager } from '../account/index.ts';
import { FeatureFlagManager } from '../features/index.ts';
import { LoginItemManager } from '../login-item/index.ts';
import { WindowManager } from '../windows/index.ts';
import { StartupUrlHandler } from './startup-url-handler.ts';

/** What lives as long as the process. */
export interface Components {
  featureFlagManager: FeatureFlagManager;
  identityManager: IdentityManager;
  signOutManager: SignOutManager;
  windowManager: WindowManager;
  loginItemManager: LoginItemManager;
  startupUrlHandler: StartupUrlHandler;
}

/** How each component is made, in the order of the lines; a line may use what stands above it. */
const creation: { readonly [Name in keyof Components]: (made: Components) => Components[Name] } = {
  featureFlagManager: () => new FeatureFlagManager(),
  identityManager: () => IdentityManager.getInstance(),
  signOutManager: ({ identityManager }) => new SignOutManager(identityManager),
  windowManager: ({ featureFlagManager, identityManager, signOutManager }) =>
    new WindowManager({ identityManager, signOutManager, neighbours: { featureFlagManager } }),
  loginItemManager: () => new LoginItemManager(),
  startupUrlHandler: () => new StartupUrlHandler(URL_SCHEME, true),
};

export function createComponents(): Components {
  const made = {} as Components;
  for (const [name, create] of Object.entries(creation)) Object.assign(made, { [name]: create(made) });
  return made;
}
