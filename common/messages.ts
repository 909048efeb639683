import type { ValueOf } from './values.ts';

/** Message names with which the main process asks a page for texts, and the page replies. */
export const LocalizationMessage = {
  REQUEST: 'localization-request',
  RESPONSE: 'localization-response',
} as const;
export type LocalizationMessage = ValueOf<typeof LocalizationMessage>;

export const FeatureFlag = { APP_STORES: 'APP_STORES' } as const;
export type FeatureFlag = ValueOf<typeof FeatureFlag>;
