/*
 * Links the visitor's consent to the cookie service while its children are shown, and adds nothing
 * to the page itself. On mount it initialises the cookie service. It then has the consent service
 * ask, where that is needed, and listens for the answer as a window event or a message. An answer
 * leads to followConsent.
 */
import { type ReactNode, useEffect, useEffectEvent } from 'react';
import { getBrowserLanguage } from '#i18n';
import { appOrigin, getConfigValue, isPublicPage } from '../page/addresses.ts';
import { CookieName, getCookie } from '../page/cookies.ts';
import type { CookieService, UseCookies } from '../statistics/cookie-service.ts';
import type { TrackerService } from '../statistics/tracker.ts';
import { ConsentEvent, type ConsentService } from './consent-service.ts';

export interface ConsentSettings {
  languageCode?: string;
  /** The trackers that may start if the visitor agrees. */
  useCookies?: UseCookies;
  telemetry?: TrackerService;
  cookieService: CookieService;
  /** Without it, visitors aren't asked. */
  consentService?: ConsentService;
}

/** Asks new visitors for consent, and switches the trackers on or off accordingly. */
export function CookieConsentProvider({ children, ...settings }: ConsentSettings & { children: ReactNode }) {
  const { useCookies = {}, telemetry, cookieService, consentService } = settings;
  const language = consentLanguage(settings.languageCode);
  // The words may stand anywhere in the path, as in /legal/eula. Such pages neither ask nor
  // listen, though begin still runs there.
  const asksHere = !/opensourcesoftwareandcookies|eula/.test(location.pathname);

  // An effect event reads the values of the latest render without being a dependency. The default
  // for useCookies is a new object on each render, so as a dependency it would restart the effect
  // every time.
  const begin = useEffectEvent(() => {
    localStorage.removeItem('qvn:cookies');
    cookieService.initCookieConsent(language, useCookies, telemetry);
  });
  useEffect(() => begin(), []);

  const answered = useEffectEvent(() => cookieService.followConsent(language, useCookies, telemetry));
  useEffect(() => {
    if (!asksHere) return;
    const domainGroup = getConfigValue('COOKIEBOT_TOKEN');
    if (domainGroup && !getCookie(CookieName.CONSENT)) consentService?.askFor(domainGroup, language);
    const hear = ({ origin, data }: MessageEvent<{ cookiebot?: unknown } | null>) => {
      // Other windows can post messages here as well, so the origin has to be one of these three.
      const isOwn = [location.origin, appOrigin(), getConfigValue('PORTAL_DOMAIN')].includes(origin);
      // The check for null is needed because typeof null is "object" and the "in" operator throws
      // on null.
      if (isOwn && typeof data === 'object' && data && 'cookiebot' in data) answered();
    };
    const hearAnswer = () => answered();
    for (const name of Object.values(ConsentEvent)) window.addEventListener(name, hearAnswer);
    window.addEventListener('message', hear);
    return () => {
      for (const name of Object.values(ConsentEvent)) window.removeEventListener(name, hearAnswer);
      window.removeEventListener('message', hear);
    };
  }, [asksHere, language, consentService]);
  return children;
}

/**
 * A given languageCode wins, then ?lang=, which counts on public pages only, then the browser's
 * language.
 */
function consentLanguage(languageCode: string | undefined): string {
  const asked = isPublicPage() ? new URLSearchParams(location.search).get('lang') : null;
  return languageCode || asked || getBrowserLanguage();
}
