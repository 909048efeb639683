import { page } from '../server/answers.ts';
import type { Handler } from '../services.ts';
import { messagePage } from './frame.ts';

/** The pages of shops, help and terms to which the suite leads. On the local cloud they only say where one would be. */
const pages: Readonly<Record<string, readonly [title: string, text: string]>> = {
  'www/downloads/tessaro': ['Download Tessaro', 'Here the latest version of Tessaro would be offered.'],
  'www/stores/corvela-mac': ['Corvela for macOS', 'Here the App Store would show Corvela.'],
  'www/stores/corvela-windows': ['Corvela for Windows', 'Here the Microsoft Store would show Corvela.'],
  'www/stores/tessaro-android': ['Tessaro for Android', 'Here the Play Store would show Tessaro.'],
  'www/stores/tessaro-browser': ['Tessaro in the browser', 'Here the Chrome Web Store would show the extension.'],
  'www/support/extension': ['The browser extension', 'Here the help pages would explain the extension.'],
  'www/support/google-admin': ['Google Admin console', 'Here the help pages would explain the set-up for a school.'],
  'www/legal/product-legal-terms': ['Terms of Use', 'Here the terms for the use of Quilvane’s products would stand.'],
  'learn/': ['Learn Tessaro', 'Here courses and guides for teachers would stand.'],
  'support/': ['Quilvane Support', 'Here teachers would find answers, and people who help.'],
};

export const publicPage: Handler = (call) => {
  const name = `${call.service}${call.url.pathname}`;
  const known = Object.hasOwn(pages, name) ? pages[name] : undefined;
  return page(messagePage(...(known ?? ['Not here', 'There is no page at this address.'])), known ? 200 : 404);
};
