/** The signed-in teacher. The profile query lists the fields in this order. Those without a value are missing. */
export interface UserProfile {
  /**
   * The one field that isn't optional. The session state holds a partial profile, though, so even
   * this one is undefined in the initial state.
   */
  readonly id: string;
  readonly email?: string;
  readonly displayName?: string;
  readonly firstName?: string;
  readonly lastName?: string;
  readonly publicName?: string;
  readonly favoriteColor?: string;
  readonly marketingOptIn?: boolean;
  readonly defaultOrgPrn?: string;
  readonly EULA?: unknown;
  readonly countryCode?: string;
  readonly languageCode?: string;
  readonly json?: unknown;
  /**
   * Sent to the usage statistics as "User Job Title", even when it is undefined.
   */
  readonly jobTitle?: string;
  readonly panelPreference?: PanelPreference;
  readonly avatar?: { readonly preSignedUrl: string; readonly preSignedUrlTtl: number };
  readonly flaggedForDeletion?: boolean;
  readonly shouldPromptForCloudDriveSetup?: boolean;
  readonly accountType?: string;
}

/**
 * No field is optional here, so by its type a profile has either all of these preferences or none.
 */
interface PanelPreference {
  readonly wallpaperUrl: string;
  readonly json: unknown;
  readonly favoriteApps: unknown;
  readonly palmRejection: boolean;
  readonly brightness: number;
  readonly volume: number;
}
