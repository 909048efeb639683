import { createRequire } from 'node:module';
import { dirname, join } from 'node:path';
import { isAbsoluteUrl, splitAtFirst } from '#common';
import type { WidgetInstance } from '#hub';
import type { View } from '#platform/shell';

/** Pages from the web hear that they were opened from below this domain. */
const WEB_DOMAIN = 'quilvane.example';

/** Loads the page of a widget's record. */
export async function loadWidgetPage(view: View, { type, host, entry, frameUrl }: WidgetInstance): Promise<void> {
  if (!frameUrl) throw new Error('Widget URL is not defined');
  if (isAbsoluteUrl(frameUrl)) {
    const label = host && !isAbsoluteUrl(host) ? host : type;
    const isWeb = /^https?:/i.test(frameUrl);
    return view.load(frameUrl, isWeb ? { referrer: `https://${label}.${WEB_DOMAIN}/` } : {});
  }
  if (!host) {
    throw new Error(
      `Widget "${type}" has a relative frame URL ("${frameUrl}") and no host package to resolve it in. Pass rendererBaseUrl (or use an absolute entry) so the frame URL is fully qualified.`,
    );
  }
  const [file, hash] = entry.split('#');
  const query = new URLSearchParams(splitAtFirst(frameUrl.split('#', 1)[0]!, '?')[1]);
  const path = join(hostFolder(host), splitAtFirst(file!, '?')[0]);
  return view.loadFile(path, { query: Object.fromEntries(query), ...(hash && { hash }) });
}

/** The folder of the local package that a widget's pages come in. */
function hostFolder(host: string): string {
  try {
    return dirname(createRequire(import.meta.url).resolve(`@local/${host}/package.json`));
  } catch (error) {
    throw new Error(`Failed to locate widget ${host}: ${error}`);
  }
}
