import type { SignInStatus } from '#common';

/** The signed-in state, as far as the windows need it. */
export interface Identity {
  isSignIn(): boolean;
  /** Handles a sign-in redirect. Returns whether it has signed a teacher in. */
  handleOpenUrlAsync(url: string): Promise<boolean>;
  /** Ends the wait for the current sign-in's tokens if this address belongs to a newer one. Returns whether it does. */
  giveWayTo(url: string): boolean;
  /** The address at which the browser starts a sign-in. */
  getAppAuthorizeURL(): Promise<string | undefined>;
  /** The teacher has cancelled on the sign-out page. */
  cancelSignOut(): void;
  emit(event: 'sign-in-status', status: SignInStatus): void;
}

export interface SignOut {
  handleSignOutUrl(url: string): Promise<void>;
  /** Follows a sign-out that another application made while the suite wasn't running. */
  signOutFromIPCIfNeededWhenAppStarts(): Promise<void>;
}
