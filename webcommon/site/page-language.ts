import { getBrowserLanguage } from '#i18n';
import { hasMasqueradeCookie } from '#webcommon/portal';

/** The browser's, but a support agent sees the portal of any teacher in English. */
export function pageLanguage(): string {
  return hasMasqueradeCookie() ? 'en' : getBrowserLanguage();
}
