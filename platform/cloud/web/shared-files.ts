import { type Answer, asset } from '../server/answers.ts';
import { appsStyle } from './apps-style.ts';
import followSession from './follow-session.js?raw';
import { mark } from './frame.ts';
import { quilvaneStyle } from './quilvane-style.ts';
import returnToApp from './return-to-app.js?raw';

const icon = mark.text.replace('<svg ', '<svg xmlns="http://www.w3.org/2000/svg" ');

/** The icon of a partner's app. */
const partnerIcon =
  '<svg xmlns="http://www.w3.org/2000/svg" viewBox="0 0 24 24"><rect width="24" height="24" rx="6" fill="#0b7a75"/><path d="M16.5 8.5a5.5 5.5 0 1 0 0 7" fill="none" stroke="#fff" stroke-width="2.5" stroke-linecap="round"/></svg>';

const files: Readonly<Record<string, readonly [type: string, text: string]>> = {
  '/apps.css': ['text/css', appsStyle],
  '/follow-session.js': ['text/javascript', followSession],
  '/partner.svg': ['image/svg+xml', partnerIcon],
  '/quilvane.css': ['text/css', quilvaneStyle],
  '/quilvane.svg': ['image/svg+xml', icon],
  '/return-to-app.js': ['text/javascript', returnToApp],
};

/** Browsers request this file from every site. */
export const favicon = (): Answer => asset('image/svg+xml', icon);

/** Returns a file that the pages of all services use. Every service has it. */
export function sharedFile(path: string): Answer | undefined {
  const file = Object.hasOwn(files, path) ? files[path] : undefined;
  return file && asset(...file);
}
