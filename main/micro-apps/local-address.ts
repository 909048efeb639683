import { pathToFileURL } from 'node:url';
import { WindowOpenTarget } from '#common';

const loaderPages: readonly string[] = [WindowOpenTarget.SPINNER, WindowOpenTarget.TIMER];

/**
 * A micro-app's page requests its files from the root, as on a server of its own. Returns the address in the app's
 * folder below `folder`, or undefined for any other request.
 */
export function addressInAppFolder(pageAddress: string, requested: string, folder: string): string | undefined {
  const appFolder = loaderPages.find((page) => pageAddress.includes(page))?.replace(/[^/]+$/, '');
  const root = `${pathToFileURL(folder).href}/`;
  if (!appFolder || !requested.startsWith('file:') || requested.includes(appFolder)) return undefined;
  const path = requested.startsWith(root)
    ? requested.slice(root.length)
    : requested.replace(/^file:\/+([a-z]:\/)?/i, '');
  return `${root}${appFolder}${path}`;
}
