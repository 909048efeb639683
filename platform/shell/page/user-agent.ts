/** Lets the document see the user agent that its requests carry, in whichever browser the screen runs. */
export function overrideUserAgent(userAgent: string): void {
  Object.defineProperty(Navigator.prototype, 'userAgent', { get: () => userAgent, configurable: true });
}
