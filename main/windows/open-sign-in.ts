import { openInBrowser } from '../links/index.ts';
import type { Identity } from './account.ts';

/** Opens the cloud's sign-in page. Returns whether its address is known; never rejects. */
export async function openSignIn(identityManager: Identity): Promise<boolean> {
  try {
    const address = await identityManager.getAppAuthorizeURL();
    if (address) openInBrowser(address);
    return Boolean(address);
  } catch (error) {
    console.error('The address to sign in at could not be made:', error);
    return false;
  }
}
