import { createRequire } from 'node:module';
import { dirname, join } from 'node:path';
import { pathToFileURL } from 'node:url';
import { isAbsoluteUrl, splitAtFirst } from '#common';
import type { WidgetInstance } from '#hub';
import type { LoadOptions } from '#platform/shell';

/** The domain of the referrer that pages from the web get. */
const WEB_DOMAIN = 'quilvane.example';

/** Returns the address of a widget's page, and the options for loading it. */
export function findWidgetPage({ type, host, entry, frameUrl }: WidgetInstance): [url: string, options?: LoadOptions] {
  if (!frameUrl) throw new Error('Widget URL is not defined');
  if (isAbsoluteUrl(frameUrl)) {
    if (!/^https?:/i.test(frameUrl)) return [frameUrl];
    const label = host && !isAbsoluteUrl(host) ? host : type;
    return [frameUrl, { referrer: `https://${label}.${WEB_DOMAIN}/` }];
  }
  if (!host) {
    throw new Error(
      `Widget "${type}" has a relative frame URL ("${frameUrl}") and no host package to resolve it in. Pass rendererBaseUrl (or use an absolute entry) so the frame URL is fully qualified.`,
    );
  }
  const [file, hash = ''] = entry.split('#');
  const url = pathToFileURL(join(hostFolder(host), splitAtFirst(file!, '?')[0]));
  url.search = splitAtFirst(frameUrl.split('#', 1)[0]!, '?')[1] ?? '';
  url.hash = hash;
  return [url.href];
}

/** Returns the folder of the local package that contains a widget's pages. */
function hostFolder(host: string): string {
  try {
    return dirname(createRequire(import.meta.url).resolve(`@local/${host}/package.json`));
  } catch (error) {
    throw new Error(`Failed to locate widget ${host}: ${error}`);
  }
}
