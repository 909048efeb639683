import type { SignInStatus } from '#common';

/** Who is signed in, as the windows need it. */
export interface Identity {
  isSignIn(): boolean;
  /** Deals with a sign-in redirect; false when nobody is signed in by it. */
  handleOpenUrlAsync(url: string): Promise<boolean>;
  /** Where the browser begins a sign-in. */
  getAppAuthorizeURL(): Promise<string | undefined>;
  /** The teacher has turned back on the page where she signs out. */
  cancelSignOut(): void;
  emit(event: 'sign-in-status', status: SignInStatus): void;
}

export interface SignOut {
  handleSignOutUrl(url: string): Promise<void>;
  /** Follows a sign-out that another application made while the suite wasn't running. */
  signOutFromIPCIfNeededWhenAppStarts(): Promise<void>;
}
