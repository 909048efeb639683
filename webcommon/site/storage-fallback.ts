import { memoryStorage } from '#webcommon';

/**
 * Gives the page a storage in memory if the browser blocks its own, as some do together with all cookies. Then even
 * reading `localStorage` throws. Nobody can sign in there, but visitors should see the landing page. Returns whether
 * the browser's storage and locks can be used.
 */
export function provideStorage(): boolean {
  try {
    void window.localStorage;
    return true;
  } catch {
    for (const name of ['localStorage', 'sessionStorage']) {
      Object.defineProperty(window, name, { value: memoryStorage(), configurable: true });
    }
    return false;
  }
}
