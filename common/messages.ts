import type { ValueOf } from './values.ts';

/** How the main process asks a page for texts, and how the page answers. */
export const LocalizationMessage = {
  REQUEST: 'localization-request',
  RESPONSE: 'localization-response',
} as const;
export type LocalizationMessage = ValueOf<typeof LocalizationMessage>;

export const FeatureFlag = { APP_STORES: 'APP_STORES' } as const;
export type FeatureFlag = ValueOf<typeof FeatureFlag>;

/** The parts of the suite whose versions the About page shows, by package or folder name. */
export const VersionedModule = {
  ANNOTATE: '@quilvaneworld/shared-annotate',
  SPINNER: 'spinner',
  TIMER: 'timer',
  WHITEBOARD_SDK: '@quilvaneworld/whiteboard-sdk',
  WIDGET_SDK: '@quilvaneworld/widget-sdk',
} as const;
export type VersionedModule = ValueOf<typeof VersionedModule>;
