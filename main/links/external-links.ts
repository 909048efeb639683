import { Emitter, withoutQueryValues } from '#common';
import { shell } from '#platform/shell';

/** The schemes that a page may open. Others could start programs. */
const openSchemes: readonly string[] = ['https:', 'http:', 'mailto:'];

/** "opening": another program is about to come to the front. "refused": it doesn't after all. */
export const browserLinks = new Emitter<{ opening: []; refused: [] }>();

/** Opens an address that came from a page in the system browser. Returns whether that worked; never rejects. */
export async function openPageLink(address: string): Promise<boolean> {
  const scheme = URL.canParse(address) ? new URL(address).protocol : undefined;
  if (scheme !== undefined && openSchemes.includes(scheme)) return openInBrowser(address);
  console.warn(`Refused to open ${withoutQueryValues(String(address))}`);
  return false;
}

/** Opens one of the suite's own addresses. Returns whether that worked; never rejects. */
export async function openInBrowser(address: string): Promise<boolean> {
  browserLinks.emit('opening');
  const isOpen = await openExternal(address);
  if (!isOpen) browserLinks.emit('refused');
  return isOpen;
}

async function openExternal(address: string): Promise<boolean> {
  try {
    const isOpen = await shell().application.openExternal(address);
    if (!isOpen) console.warn(`Nothing on this system opens ${new URL(address).protocol} addresses`);
    return isOpen;
  } catch (error) {
    console.error('The system browser could not be opened:', error);
    return false;
  }
}
