import type { ValueOf } from '#common';

export const LaunchStyle = {
  SAME_TAB_ONLY: 'SAME_TAB_ONLY',
  NEW_TAB_ONLY: 'NEW_TAB_ONLY',
  SAME_TAB_WITH_NEW_TAB_OPTIONAL: 'SAME_TAB_WITH_NEW_TAB_OPTIONAL',
} as const;
export type LaunchStyle = ValueOf<typeof LaunchStyle>;

/** An entry of the app switcher, as the identity service sends it. */
export interface AppSwitcherApp {
  readonly name: string;
  /** Message id of the displayed name. */
  readonly i18n?: string;
  /** Class name in the icon font. */
  readonly icon?: string;
  /** Address of a partner app's icon. */
  readonly iconUrl?: string;
  readonly loginUrl: string;
  readonly launchStyle?: LaunchStyle;
  readonly isPartnerApp?: boolean;
}
