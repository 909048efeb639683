/** Opens a web page in a tab that knows nothing of this one. Other addresses come from outside and stay closed. */
export function openPage(address: string): void {
  const { protocol, href } = new URL(address, location.href);
  if (protocol === 'http:' || protocol === 'https:') window.open(href, '_blank', 'noopener,noreferrer');
}
