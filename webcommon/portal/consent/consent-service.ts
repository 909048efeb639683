/** Asks visitors what they agree to. It keeps the answer in the cookie "CookieConsent" and says so on the window. */
export interface ConsentService {
  /** Shows the banner in a language, until the visitor has answered. */
  askFor(domainGroupId: string, language: string): void;
}

export const ConsentEvent = { ACCEPT: 'CookiebotOnAccept', DECLINE: 'CookiebotOnDecline' } as const;
