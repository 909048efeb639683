/** Default addresses of the maker's sites. */
const sites = {
  web: 'https://www.quilvane.example',
  support: 'https://support.quilvane.example',
  portal: 'https://portal.quilvane.example',
  Facebook: 'https://www.facebook.com/quilvane',
  X: 'https://x.com/quilvane',
  LinkedIn: 'https://www.linkedin.com/company/quilvane',
};

export type MakerSites = Partial<typeof sites>;

/** Sets other addresses for a deployment. Call this before the first render. */
export function setMakerSites(own: MakerSites): void {
  // Changes the object that the functions below read on each call, so links already rendered keep
  // their old address until they render again. Omitted keys keep their defaults; a key given as
  // undefined would overwrite one.
  Object.assign(sites, own);
}

export function socialPage(network: 'Facebook' | 'X' | 'LinkedIn'): string {
  return sites[network];
}

export function accessibilityStatement(): string {
  return `${sites.web}/legal/accessibility/`;
}

/** Addresses that replace the maker's policy pages. */
export interface FooterLinks {
  termsLink?: string;
  openSourceLink?: string;
  cookieLink?: string;
  privacyLink?: string;
}

/**
 * The two pages expect different parameter names, `lang` and `language`.
 */
export function supportPages(languageCode: string): { community: string; contact: string } {
  return {
    community: withQuery(`${sites.support}/s/community`, 'lang', languageCode),
    contact: withQuery(`${sites.support}/s/contact-us`, 'language', languageCode),
  };
}

export function policyPages(links: FooterLinks, languageCode: string): Required<FooterLinks> {
  // Returns a falsy value for a missing or empty link, which lets `||` below choose the default
  // page.
  const own = (link: string | undefined) =>
    link && (link.includes('lang=') ? link : withQuery(link, 'lang', languageCode));
  return {
    termsLink: own(links.termsLink) || withQuery(`${sites.web}/legal/product-legal-terms`, 'lang', languageCode),
    openSourceLink:
      own(links.openSourceLink) || withQuery(`${sites.portal}/opensourcesoftwareandcookies`, 'lang', languageCode),
    cookieLink: own(links.cookieLink) || withQuery(`${sites.portal}/cookie-policy`, 'lang', languageCode),
    privacyLink: own(links.privacyLink) || `${sites.web}/legal/privacy-policy/`,
  };
}

/** Adds a parameter to an address, which may already have a query or a fragment. */
export function withQuery(address: string, key: string, value: string): string {
  // "/terms#use" splits into "/terms" and ["use"], and the parameter is added to the first part:
  // "/terms?lang=de#use". Without a fragment the rest is empty, and `join` adds no "#".
  const [page = '', ...fragment] = address.split('#');
  const joint = page.includes('?') ? '&' : '?';
  // Only the value is encoded, so the key must already be fit for a query.
  return [`${page}${joint}${key}=${encodeURIComponent(value)}`, ...fragment].join('#');
}
