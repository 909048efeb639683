import { withoutQueryValues } from '#common';
import { shell } from '#platform/shell';

/** What a page may have opened: other schemes start programs. */
const openSchemes: readonly string[] = ['https:', 'http:', 'mailto:'];

/** Opens an address that came from a page in the system browser. */
export function openPageLink(address: string): void {
  const scheme = URL.canParse(address) ? new URL(address).protocol : undefined;
  if (scheme !== undefined && openSchemes.includes(scheme)) openInBrowser(address);
  else console.warn(`Refused to open ${withoutQueryValues(String(address))}`);
}

/** Opens an address of the suite's own. */
export function openInBrowser(address: string): void {
  shell()
    .application.openExternal(address)
    .then((opened) => opened || console.warn(`Nothing on this system opens ${new URL(address).protocol} addresses`))
    .catch((error) => console.error('The system browser could not be opened:', error));
}
