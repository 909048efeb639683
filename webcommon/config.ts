import type { MakerSites } from '#design';

/** An app's configuration. A web site delivers it with the page; the desktop suite passes it to the app. */
export interface AppConfig {
  /** Address of the maker's API. */
  QUILVANE_API_DOMAIN?: string;
  QUILVANE_API_KEY?: string;
  /** Keys by service. They take precedence over the app's own. */
  API_KEYS?: { PORTAL?: string };
  /** Origin of the pages that begin and end sessions. */
  QUILVANE_OIDC_DOMAIN?: string;
  WEB_CLIENT_ID?: string;
  /** Origin of the maker's portal. */
  PORTAL_DOMAIN?: string;
  /** Origin of the maker's marketing site. */
  MARKETING_URL?: string;
  /** Links in the footer that replace the default ones. */
  MAKER_SITES?: MakerSites;
  /** Complete addresses of the maker's web apps, and of the portal's home page. */
  REMOTE_URLS?: { SPINNER?: string; TIMER?: string; ONE?: string };
  /** The texts "true" or "false". */
  FEATURES?: { DISABLE_REGISTRATION?: string };
  /** The page's public origin. A browser window of the suite loads the page under another one. */
  APP_ORIGIN?: string;
  /** The domain of the cookies that the maker's sites share, if it can't be derived from the page's address. */
  COOKIE_DOMAIN?: string;
  HOTJAR_TOKEN?: string;
  MIXPANEL_TOKEN?: string;
  COOKIEBOT_TOKEN?: string;
  /** Origin of the services for consent, session recordings and statistics. Without it, they aren't used. */
  VISITOR_SERVICES?: string;
  COPYRIGHT_YEAR?: string;
  CURRENT_APP?: string;
}

declare global {
  var CONFIG: AppConfig | undefined;
}

export function addToConfig({ QUILVANE_API_DOMAIN, QUILVANE_API_KEY }: AppConfig): void {
  globalThis.CONFIG = { ...globalThis.CONFIG, QUILVANE_API_DOMAIN, QUILVANE_API_KEY };
}
