/*
 * Answers requests for public addresses with short placeholder pages from a fixed table. A key is
 * the service's name followed directly by the path, so one handler can serve several services. The
 * title and text found there become a message page; a key that is missing gives a message page
 * too, but with status 404.
 */
import { page } from '../server/answers.ts';
import type { Handler } from '../services.ts';
import { messagePage } from './frame.ts';

/** Replacements for the shops, help pages and terms to which the suite links. They only name the real page. */
const pages: Readonly<Record<string, readonly [title: string, text: string]>> = {
  'www/downloads/tessaro': ['Download Tessaro', 'Here the latest version of Tessaro would be offered.'],
  'www/stores/corvela-mac': ['Corvela for macOS', 'Here the App Store would show Corvela.'],
  'www/stores/corvela-windows': ['Corvela for Windows', 'Here the Microsoft Store would show Corvela.'],
  'www/stores/tessaro-android': ['Tessaro for Android', 'Here the Play Store would show Tessaro.'],
  'www/stores/tessaro-browser': ['Tessaro in the browser', 'Here the Chrome Web Store would show the extension.'],
  'www/support/extension': ['The browser extension', 'Here the help pages would explain the extension.'],
  'www/support/google-admin': ['Google Admin console', 'Here the help pages would explain the set-up for a school.'],
  'www/legal/product-legal-terms': [
    'Terms of Use',
    'Here teachers would read the terms for the use of Quilvane’s products.',
  ],
  'www/legal/privacy-policy/': ['Privacy Policy', 'Here it would say what Quilvane does with personal data.'],
  'www/legal/accessibility/': ['Accessibility', 'Here it would say how everybody can use Quilvane’s products.'],
  'www/blog/spinner': ['The Spinner in the classroom', 'Here teachers would read what others do with the Spinner.'],
  'www/blog/timer': ['The Timer in the classroom', 'Here teachers would read what others do with the Timer.'],
  'www/social/facebook': ['Quilvane on Facebook', 'Here Facebook would show news from Quilvane.'],
  'www/social/x': ['Quilvane on X', 'Here X would show news from Quilvane.'],
  'www/social/linkedin': ['Quilvane on LinkedIn', 'Here LinkedIn would show news from Quilvane.'],
  'www/partners/corvela': ['Corvela', 'Here the app of a partner would open.'],
  'one/request': ['Set up an organization', 'Here a school would ask for the management of its devices.'],
  'one/eula': ['License agreement', 'Here teachers would read the agreement for the use of the web portal.'],
  'one/opensourcesoftwareandcookies': ['Open source software', 'Here the free software in the portal would be named.'],
  'one/cookie-policy': ['Cookie Policy', 'Here it would say which cookies the web portal sets.'],
  'one/admin-tools': ['Admin Tools', 'Here a school’s administrators would look after people and devices.'],
  'learn/': ['Learn Tessaro', 'Here teachers would find courses and guides.'],
  'support/': ['Quilvane Support', 'Here teachers would find answers, and people who help.'],
  'support/s/contact-us': ['Contact us', 'Here teachers would write to the people who help.'],
  'support/s/community': ['Community', 'Here teachers would help one another.'],
};

/**
 * For service www, both /blog/timer and /de/blog/timer give the key www/blog/timer. The two-letter
 * prefix is dropped only directly before /blog/, so /de/support/extension keeps it and finds no
 * page. Final slashes count as well: learn/ is the root of its service, and
 * www/legal/privacy-policy/ is not found without its slash.
 */
export const publicPage: Handler = (call) => {
  // Articles have a language in their path.
  const name = `${call.service}${call.url.pathname.replace(/^\/[a-z]{2}(?=\/blog\/)/, '')}`;
  // Looks only at the table's own keys, so nothing inherited from Object.prototype can pass for a
  // page. The result decides both the text and the status below.
  const known = Object.hasOwn(pages, name) ? pages[name] : undefined;
  // An entry is a pair in the order title, text, which is spread into the two arguments.
  return page(messagePage(...(known ?? ['Not here', 'There is no page at this address.'])), known ? 200 : 404);
};
