import { page } from '../server/answers.ts';
import type { Handler } from '../services.ts';
import { messagePage } from './frame.ts';

/** The pages of shops and help to which the configuration points. On the local cloud they only say where one would be. */
const pages: Readonly<Record<string, readonly [title: string, text: string]>> = {
  '/downloads/tessaro': ['Download Tessaro', 'Here the latest version of Tessaro would be offered.'],
  '/stores/corvela-mac': ['Corvela for macOS', 'Here the App Store would show Corvela.'],
  '/stores/corvela-windows': ['Corvela for Windows', 'Here the Microsoft Store would show Corvela.'],
  '/stores/tessaro-android': ['Tessaro for Android', 'Here the Play Store would show Tessaro.'],
  '/stores/tessaro-browser': ['Tessaro in the browser', 'Here the Chrome Web Store would show the extension.'],
  '/support/extension': ['The browser extension', 'Here the help pages would explain the extension.'],
  '/support/google-admin': ['Google Admin console', 'Here the help pages would explain the set-up for a school.'],
};

export const publicPage: Handler = (call) => {
  const { pathname } = call.url;
  const known = Object.hasOwn(pages, pathname) ? pages[pathname] : undefined;
  return page(messagePage(...(known ?? ['Not here', 'There is no page at this address.'])), known ? 200 : 404);
};
