import { type Answer, asset } from '../server/answers.ts';
import { appsStyle } from './apps-style.ts';
import { mark } from './frame.ts';
import { quilvaneStyle } from './quilvane-style.ts';
import returnToApp from './return-to-app.js?raw';

const icon = mark.text.replace('<svg ', '<svg xmlns="http://www.w3.org/2000/svg" ');

const files: Readonly<Record<string, readonly [type: string, text: string]>> = {
  '/apps.css': ['text/css', appsStyle],
  '/quilvane.css': ['text/css', quilvaneStyle],
  '/quilvane.svg': ['image/svg+xml', icon],
  '/return-to-app.js': ['text/javascript', returnToApp],
};

/** A browser asks each site for one under this name. */
export const favicon = (): Answer => asset('image/svg+xml', icon);

/** What the pages of all services use stands on each of them. */
export function sharedFile(path: string): Answer | undefined {
  const file = Object.hasOwn(files, path) ? files[path] : undefined;
  return file && asset(...file);
}
