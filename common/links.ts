import type { ValueOf } from './values.ts';

/** Companion applications that the main process can look for. */
export const ThirdPartyApp = { CORVELA: 'CORVELA', UNSUPPORTED: 'UNSUPPORTED' } as const;
export type ThirdPartyApp = ValueOf<typeof ThirdPartyApp>;

/** Names of links that the main process resolves. Any other text is an address. */
export const ExternalLinkId = {
  QVN_DOWNLOAD_PAGE_URL: 'qvn-download-page-url',
  QVN_CORVELA_LINK: 'qvn-corvela-link',
  CORVELA_APP_STORE_LINK: 'corvela-app-store-link',
} as const;
export type ExternalLinkId = ValueOf<typeof ExternalLinkId>;

/** The maker's learning and support sites. */
export const HelpUrl = {
  LEARN: 'https://learn.quilvane.example/',
  SUPPORT: 'https://support.quilvane.example/',
} as const;
export type HelpUrl = ValueOf<typeof HelpUrl>;

/** The terms under which the maker's products are used. */
export const PRODUCT_TERMS_URL = 'https://www.quilvane.example/legal/product-legal-terms';

/** The account pages that a page may ask for. */
export const ProfileLink = {
  DASHBOARD: 'dashboard',
  ACCOUNT: 'account',
  LOGOUT: 'logout',
  UNKNOWN: 'unknown',
} as const;
export type ProfileLink = ValueOf<typeof ProfileLink>;
