/**
 * Asks visitors for consent. Stores their answer in the cookie "CookieConsent" and reports it by an event of the
 * window.
 */
export interface ConsentService {
  /** Shows the banner in a language, until the visitor has answered. */
  askFor(domainGroupId: string, language: string): void;
}

export const ConsentEvent = { ACCEPT: 'CookiebotOnAccept', DECLINE: 'CookiebotOnDecline' } as const;
