import type { ValueOf } from './values.ts';

/** How the main process asks a page for texts, and how the page answers. */
export const LocalizationMessage = {
  REQUEST: 'localization-request',
  RESPONSE: 'localization-response',
} as const;
export type LocalizationMessage = ValueOf<typeof LocalizationMessage>;

export const FeatureFlag = { APP_STORES: 'APP_STORES' } as const;
export type FeatureFlag = ValueOf<typeof FeatureFlag>;
