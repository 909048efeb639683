import type { MakerSites } from '#design';

/** What a micro-app knows of the deployment. A site brings it with the page; the desktop suite hands it to the app. */
export interface AppConfig {
  /** The address of the maker's API. */
  QUILVANE_API_DOMAIN?: string;
  QUILVANE_API_KEY?: string;
  /** Keys by service, which go before the app's own. */
  API_KEYS?: { PORTAL?: string };
  /** Where sessions begin and end. */
  QUILVANE_OIDC_DOMAIN?: string;
  WEB_CLIENT_ID?: string;
  /** Origin of the maker's portal. */
  PORTAL_DOMAIN?: string;
  /** Origin of the maker's marketing site. */
  MARKETING_URL?: string;
  /** Where the footer leads, if not to the usual places. */
  MAKER_SITES?: MakerSites;
  /** Whole addresses of the maker's web apps, and of the portal's home page. */
  REMOTE_URLS?: { SPINNER?: string; TIMER?: string; ONE?: string };
  /** "true" or "false" as a text. */
  FEATURES?: { DISABLE_REGISTRATION?: string };
  /** The page's own origin, which a browser window of the suite shows under another name. */
  APP_ORIGIN?: string;
  /** The domain on which the maker's sites share their cookies, where it isn't that of the page's own address. */
  COOKIE_DOMAIN?: string;
  HOTJAR_TOKEN?: string;
  MIXPANEL_TOKEN?: string;
  COOKIEBOT_TOKEN?: string;
  /** Origin of the services that ask visitors for consent, record them and count what they do; without it there are none. */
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
