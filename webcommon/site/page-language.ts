import { getBrowserLanguage } from '#i18n';
import { hasMasqueradeCookie } from '#webcommon/portal';

/** The browser's language. In a masquerade session English, for the support agent. */
export function pageLanguage(): string {
  return hasMasqueradeCookie() ? 'en' : getBrowserLanguage();
}
