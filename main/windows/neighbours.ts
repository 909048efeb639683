import type { SignInStatus, ValueOf } from '#common';
import type { Display, KeyInput, ShellWindow } from '#platform/shell';
import type { SuiteWindow } from './window-events.ts';

/** Who is signed in, as the windows need it. */
export interface Identity {
  isSignIn(): boolean;
  /** Deals with a sign-in redirect; false when nobody is signed in by it. */
  handleOpenUrlAsync(url: string): Promise<boolean>;
  /** Where the browser begins a sign-in. */
  getAppAuthorizeURL(): Promise<string | undefined>;
  emit(event: 'sign-in-status', status: SignInStatus): void;
}

export interface SignOut {
  handleSignOutUrl(url: string): Promise<void>;
  /** Follows a sign-out that another application made while the suite wasn't running. */
  signOutFromIPCIfNeededWhenAppStarts(): Promise<void>;
}

/** Why the suite closes the whiteboard; its web app is told. */
export const WhiteboardCloseReason = { USER_SIGN_OUT: 'user_sign_out', TOKEN_EXPIRED: 'token_expired' } as const;
export type WhiteboardCloseReason = ValueOf<typeof WhiteboardCloseReason>;

export interface ZenthraWindow {
  readonly window: ShellWindow | undefined;
  /** Opens or shows the whiteboard when a page asked for its address. */
  setWindowOpenHandler(address: string): void;
  /** Saves what is open and loads the web app anew. */
  reloadWithSaveCheck(type: string): Promise<void>;
  closeWindow(reason: WhiteboardCloseReason): void;
  /** Resolves when nothing is being saved any more. */
  waitForClose(): Promise<void>;
  moveWindowToDisplay(display: Display): void;
}

export interface AmpliroWindow {
  closeWindow(): void;
}

/** A window of the suite that follows the menu or sign-in window to another display. */
export interface FollowingWindow extends SuiteWindow {
  moveWindowToDisplay(display: Display): void;
}

export interface AboutWindow extends FollowingWindow {
  create(): ShellWindow;
}

export interface AnnotateWindow extends FollowingWindow {
  hide(): void;
  close(): void;
}

/** It hears no window events. */
export interface AnnotateMiniBarWindow {
  moveWindowToDisplay(display: Display): void;
  quit(): void;
  closeWindow(): void;
}

/** What stands beside the window manager. Each is used from the moment that it is there. */
export interface Neighbours {
  featureFlagManager?: { toggleDebugFeatureFlag(input: KeyInput): void };
  zenthraWindow?: ZenthraWindow;
  ampliroWindow?: AmpliroWindow;
  zenthraManager?: { clearZTCookies(): Promise<void> };
  newAboutWindow?: () => AboutWindow;
  annotateWindow?: AnnotateWindow;
  annotateMiniBarWindow?: AnnotateMiniBarWindow;
}
