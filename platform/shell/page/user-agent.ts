/** Overrides `navigator.userAgent` with the one that the document's requests have, in any browser. */
export function overrideUserAgent(userAgent: string): void {
  Object.defineProperty(Navigator.prototype, 'userAgent', { get: () => userAgent, configurable: true });
}
