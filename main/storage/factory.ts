import { SecureStorageConstant } from '#common';
import { ConfigStorage } from '../configuration/config-storage.ts';
import {
  EngagementStorage,
  MenuLayoutStorage,
  SignInStorage,
  UserProfileStorage,
  WidgetSettingsStorage,
} from './modules.ts';
import type { SecureStorage } from './secure-storage.ts';

const stores: Readonly<Record<string, () => SecureStorage>> = {
  [SecureStorageConstant.MODULE_TESSARO_CONFIG]: () => ConfigStorage.getInstance(),
  [SecureStorageConstant.MODULE_SIGN_IN]: () => SignInStorage.getInstance(),
  [SecureStorageConstant.MODULE_USER_PROFILE]: () => UserProfileStorage.getInstance(),
  [SecureStorageConstant.MODULE_ENGAGEMENT]: () => EngagementStorage.getInstance(),
  [SecureStorageConstant.MODULE_MENU_LAYOUT]: () => MenuLayoutStorage.getInstance(),
  [SecureStorageConstant.MODULE_WIDGET_SETTINGS]: () => WidgetSettingsStorage.getInstance(),
};

/**
 * The modules that pages may read and write freely. The others hold tokens and accounts, or have rules of their own.
 */
const openToPages: readonly string[] = [SecureStorageConstant.MODULE_MENU_LAYOUT];

/** Finds a module's store by its name. */
export class SecureStorageFactory {
  static readonly #instance = new SecureStorageFactory();

  static getInstance(): SecureStorageFactory {
    return SecureStorageFactory.#instance;
  }

  createSecureStorage(module: string): SecureStorage {
    const store = Object.hasOwn(stores, module) ? stores[module] : undefined;
    if (!store) throw new Error(`Unknown storage module: ${module}`);
    return store();
  }
}

/** Handles a page's storage request. Throws if pages may not use the module. */
export function answerStorageRequest(module: string, action: string, value: string): string {
  const store = SecureStorageFactory.getInstance().createSecureStorage(module);
  if (!openToPages.includes(module)) throw new Error(`No page may use the storage module: ${module}`);
  return store.SecureStorageAction(action, value);
}
