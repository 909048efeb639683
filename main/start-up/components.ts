import { URL_SCHEME } from '#common';
import { WindowManager } from '../windows/index.ts';
import { StartupUrlHandler } from './startup-url-handler.ts';

/** What lives as long as the process. */
export interface Components {
  windowManager: WindowManager;
  startupUrlHandler: StartupUrlHandler;
}

/** How each component is made, in the order of the lines; a line may use what stands above it. */
const creation: { readonly [Name in keyof Components]: (made: Components) => Components[Name] } = {
  windowManager: () => new WindowManager(),
  startupUrlHandler: () => new StartupUrlHandler(URL_SCHEME, true),
};

export function createComponents(): Components {
  const made = {} as Components;
  for (const [name, create] of Object.entries(creation)) Object.assign(made, { [name]: create(made) });
  return made;
}
