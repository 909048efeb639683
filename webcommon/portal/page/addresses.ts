import type { MicroAppName } from '#common';
import type { AppConfig } from '#webcommon';

/**
 * Reads a value from the configuration. Returns undefined if there is no configuration, and an empty text if the value
 * is missing.
 */
export function getConfigValue<Key extends keyof AppConfig>(key: Key): NonNullable<AppConfig[Key]> | '' | undefined {
  if (!globalThis.CONFIG) return undefined;
  return globalThis.CONFIG[key] ?? '';
}

/** The page's public origin. A browser window of the suite loads it under another one. */
export function appOrigin(): string {
  return getConfigValue('APP_ORIGIN') || location.origin;
}

/** The address of an app that the identity service leads back to. By default the page's own. */
export function getAppAddress(app: MicroAppName): string {
  const { SPINNER, TIMER } = getConfigValue('REMOTE_URLS') || {};
  return { Spinner: SPINNER, Timer: TIMER }[app] || `${appOrigin()}/`;
}

/** The address of the portal's home page. */
export function getPortalAddress(): string {
  const { ONE } = getConfigValue('REMOTE_URLS') || {};
  return ONE || `${getConfigValue('PORTAL_DOMAIN') || ''}/`;
}

export function getLoginUrl(state = ''): string {
  const address = `${sessionPage('login')}&redirect_uri=${appOrigin()}/&response_type=code`;
  return state ? `${address}&state=${encodeURIComponent(state)}` : address;
}

const OIDC_SCOPE = 'aws.cognito.signin.user.admin%20email%20openid%20phone%20profile';

/** Address of the page where an app's visitors sign in. Like the registration page, it returns to the app. */
export function getAuthorizeUrl(app: MicroAppName): string {
  return `${sessionPage('oauth2/authorize')}&redirect_uri=${getAppAddress(app)}&response_type=code&scope=${OIDC_SCOPE}`;
}

export function getRegisterUrl(app: MicroAppName): string {
  return `${sessionPage('register')}&redirect_uri=${getAppAddress(app)}&response_type=code`;
}

export function getLogoutUrl(address = `${appOrigin()}/`): string {
  return `${sessionPage('logout')}&logout_uri=${address}`;
}

export function goToSignInOrOut(signIn = true, argument?: string): void {
  location.assign(signIn ? getLoginUrl(argument) : getLogoutUrl(argument));
}

function sessionPage(name: 'login' | 'logout' | 'oauth2/authorize' | 'register'): string {
  return `${getConfigValue('QUILVANE_OIDC_DOMAIN')}/oidc/${name}?client_id=${getConfigValue('WEB_CLIENT_ID')}`;
}

export function getPrivacyPolicyUrl(): string {
  return `${getConfigValue('MARKETING_URL')}/legal/privacy-policy/`;
}

export function getTermsUrl(language?: string): string {
  return inLanguage(`${getConfigValue('MARKETING_URL')}/legal/product-legal-terms`, language);
}

export function getOpenSourceUrl(language?: string): string {
  return inLanguage(`${getConfigValue('PORTAL_DOMAIN')}/opensourcesoftwareandcookies`, language);
}

export function getCookiePolicyUrl(language?: string): string {
  return inLanguage(`${getConfigValue('PORTAL_DOMAIN')}/cookie-policy`, language);
}

function inLanguage(address: string, language: string | undefined): string {
  return language ? `${address}?lang=${encodeURIComponent(language)}` : address;
}

const publicPages = ['/eula', '/opensourcesoftwareandcookies', '/panelmanagement'];
const privatePages = ['/account', '/request'];

export function isPublicPage(path = location.pathname): boolean {
  return publicPages.some((page) => path.includes(page));
}

export function isPrivatePage(path = location.pathname): boolean {
  return privatePages.some((page) => path.startsWith(page));
}

export function isPublicOrPrivatePage(path = location.pathname): boolean {
  return [...publicPages, ...privatePages].some((page) => path.includes(page));
}

export function isPortalOrigin(): boolean {
  return appOrigin() === getConfigValue('PORTAL_DOMAIN');
}

/** Returns false only if the browser is sure that there is no network. */
export function isOnline(): boolean {
  return navigator.onLine !== false;
}

export function getCurrentOrgParam(): string | undefined {
  return new URLSearchParams(location.search).get('currentOrg') ?? undefined;
}

export function getCurrentHref(): string {
  return location.href;
}

export function replaceLocation(address: string): void {
  location.replace(address);
}

export function goBack(): void {
  history.back();
}
