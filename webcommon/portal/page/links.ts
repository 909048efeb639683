/** Opens a web page in a tab that knows nothing of this one. */
export function openPage(address: string): void {
  const page = webPageAt(address);
  if (page) window.open(page, '_blank', 'noopener,noreferrer');
}

/** Leaves for a web page. */
export function goToPage(address: string): void {
  const page = webPageAt(address);
  if (page) location.assign(page);
}

/** Nothing for an address that would run or open something else: it may come from outside. */
export function webPageAt(address: string): string | undefined {
  if (!URL.canParse(address, location.href)) return undefined;
  const { protocol, href } = new URL(address, location.href);
  return protocol === 'http:' || protocol === 'https:' ? href : undefined;
}
