/** Opens a web page in a new tab, without giving it access to this one. */
export function openPage(address: string): void {
  const page = webPageAt(address);
  if (page) window.open(page, '_blank', 'noopener,noreferrer');
}

/** Replaces this page by another web page. */
export function goToPage(address: string): void {
  const page = webPageAt(address);
  if (page) location.assign(page);
}

/**
 * Returns undefined unless the address is a web page. It may come from outside, and another scheme could run a script
 * or open a program.
 */
export function webPageAt(address: string): string | undefined {
  if (!URL.canParse(address, location.href)) return undefined;
  const { protocol, href } = new URL(address, location.href);
  return protocol === 'http:' || protocol === 'https:' ? href : undefined;
}
