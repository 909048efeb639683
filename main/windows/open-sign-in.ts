import { openInBrowser } from '../links/index.ts';
import type { Identity } from './account.ts';

/** Opens the page of the maker's cloud on which a teacher signs in. */
export function openSignIn(identityManager: Identity): void {
  identityManager.getAppAuthorizeURL().then(
    (address) => address && openInBrowser(address),
    (error) => console.error('There is no address to sign in at:', error),
  );
}
