import { ExternalLinkId } from '#common';
import { shell } from '#platform/shell';
import { launchCorvela } from '../../companion/index.ts';
import { configStorage } from '../../configuration/index.ts';
import { openInBrowser, openPageLink } from '../../links/index.ts';

/** Opens a link from the menu's page, which is the name of a known link or an address. */
export function openMenuLink(link: string, log: (text: string) => void): void {
  const config = configStorage.getActiveConfig();
  switch (link) {
    case ExternalLinkId.QVN_DOWNLOAD_PAGE_URL:
      open(config?.QVN_DOWNLOAD_PAGE_URL);
      return;
    case ExternalLinkId.QVN_CORVELA_LINK:
      launchCorvela().catch((error) => console.error('Corvela could not be started:', error));
      return;
    case ExternalLinkId.CORVELA_APP_STORE_LINK: {
      const store = shell().platform === 'darwin' ? config?.CV_MAC_APP_STORE : config?.CV_MICROSOFT_APP_STORE;
      if (store) log(`Opening store link: ${store}`);
      open(store);
      return;
    }
    default:
      openPageLink(link);
  }
}

function open(address: string | undefined): void {
  if (address) openInBrowser(address);
}
