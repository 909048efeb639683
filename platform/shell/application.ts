import type { Source } from '#common';

/** An event that its listeners may prevent. */
export interface Preventable {
  readonly prevented: boolean;
  prevent(): void;
}

export type Folder = 'user-data' | 'temporary' | 'home' | 'documents' | 'logs';

export type MediaKind = 'screen' | 'microphone' | 'camera';

export type ApplicationEvents = {
  activate: [];
  'before-quit': [event: Preventable];
  'will-quit': [];
  'window-all-closed': [];
  /** Another start of the suite for the same user: its whole argument list, the program first. */
  'second-instance': [argv: readonly string[]];
  /** The system asks the suite to open an address of a registered scheme. */
  'open-url': [url: string];
  'online-changed': [online: boolean];
  'theme-changed': [dark: boolean];
};

export interface LoginItem {
  openAtLogin: boolean;
  /** Arguments that the system adds when it starts the suite at login. */
  args?: readonly string[];
}

export interface Notification {
  title: string;
  text: string;
}

export interface SchemeClient {
  program?: string;
  args?: readonly string[];
}

export interface Application extends Source<ApplicationEvents> {
  readonly name: string;
  readonly version: string;
  /** The application's picture, as a data address. */
  readonly icon: string;
  /** The whole argument list of this process, the program first. */
  readonly argv: readonly string[];
  /** Whether this is a shipped build rather than a start from the source folder. */
  readonly packaged: boolean;
  /** The kernel's release, for example "23.0.0". */
  readonly kernelRelease: string;
  /** Set by the main process: whether the user wants to quit for good. */
  readonly properties: { __qtsHardQuitRequested?: boolean };

  whenReady(): Promise<void>;
  isReady(): boolean;
  /**
   * Asks to quit: listeners may prevent "before-quit"; then every window closes, "will-quit" follows, and the process
   * ends.
   */
  quit(): void;
  /** Ends at once, without any events. */
  exit(code?: number): void;
  /** Starts the suite again once this process has ended. */
  relaunch(options?: { args?: readonly string[] }): void;

  /** Returns true for the first process of this user. Another start passes its arguments to that process. */
  requestSingleInstanceLock(): boolean;
  releaseSingleInstanceLock(): void;
  /**
   * To be called when the suite is ending: another start then waits for that and runs itself, instead of passing on its
   * arguments.
   */
  refuseSecondInstances(): void;

  registerScheme(scheme: string, client?: SchemeClient): boolean;
  setUserModelId(id: string): void;
  appendSwitch(name: string, value?: string): void;

  /**
   * macOS: whether the system started the suite because its user logged in. On Windows, look at the login item's
   * arguments.
   */
  wasOpenedAtLogin(): boolean;
  loginItem(): LoginItem;
  setLoginItem(item: LoginItem): void;

  folder(name: Folder): string;
  locale(): string;
  preferredLanguages(): readonly string[];
  isOnline(): boolean;
  mediaAccess(kind: MediaKind): 'granted' | 'denied' | 'restricted' | 'not-determined' | 'unknown';

  theme(): { source: 'system' | 'light' | 'dark'; dark: boolean };
  /** Sets the theme of the suite's own window frames. */
  setTheme(source: 'system' | 'light' | 'dark'): void;

  /** Makes the suite the active application; with `steal` also when another application is in front. */
  focus(options?: { steal?: boolean }): void;
  isActive(): boolean;
  hide(): void;
  show(): void;
  isHidden(): boolean;

  /** The icon in the dock; `undefined` where the system has no dock. */
  dockVisible(): boolean | undefined;
  showDock(): void;
  hideDock(): void;

  /** Shows a system notification: on top of everything, without taking the focus, until the user dismisses it. */
  notify(notification: Notification): void;

  /** Opens an address in the system browser. Returns false if the shell has none. */
  openExternal(url: string): Promise<boolean>;
}
