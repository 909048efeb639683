import type { ValueOf } from './values.ts';

/** Texts with which pages and the main process refer to the encrypted files. */
export const SecureStorageConstant = {
  SUCCESS: 'SUCCESS',
  FILE_NOT_FOUND: 'FILE NOT FOUND',
  ACTION_UPDATE: 'UPDATE',
  ACTION_SET: 'SET',
  ACTION_READ: 'READ',
  ACTION_DELETE: 'DELETE',
  MODULE_TESSARO_CONFIG: 'TESSARO CONFIG',
  MODULE_SIGN_IN: 'SIGN IN',
  MODULE_USER_PROFILE: 'USER PROFILE',
  MODULE_ENGAGEMENT: 'ENGAGEMENT',
  MODULE_MENU_LAYOUT: 'MENU LAYOUT',
  MODULE_WIDGET_SETTINGS: 'WIDGET SETTINGS',
} as const;
export type SecureStorageConstant = ValueOf<typeof SecureStorageConstant>;
