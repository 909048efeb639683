import type { Source } from '#common';

/** An event that its listeners may hold back. */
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
  /** The system hands over an address of a registered scheme. */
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
  /** What the main process leaves on the application: whether somebody wants to quit for good. */
  readonly properties: { __qtsHardQuitRequested?: boolean };

  whenReady(): Promise<void>;
  isReady(): boolean;
  /** Asks to quit: "before-quit" may hold it back, then every window closes, then "will-quit", then the process ends. */
  quit(): void;
  /** Ends at once, asking nobody. */
  exit(code?: number): void;
  /** Starts the suite anew once this process has ended. */
  relaunch(options?: { args?: readonly string[] }): void;

  /** True for the first process of this user; another start hands its arguments to it. */
  requestSingleInstanceLock(): boolean;
  releaseSingleInstanceLock(): void;
  /** The suite is ending: another start waits for that and then runs itself, instead of handing its arguments over. */
  refuseSecondInstances(): void;

  registerScheme(scheme: string, client?: SchemeClient): boolean;
  setUserModelId(id: string): void;
  appendSwitch(name: string, value?: string): void;

  /** macOS: whether the system started the suite because its user logged in. On Windows the login item's arguments say it. */
  wasOpenedAtLogin(): boolean;
  loginItem(): LoginItem;
  setLoginItem(item: LoginItem): void;

  folder(name: Folder): string;
  locale(): string;
  preferredLanguages(): readonly string[];
  isOnline(): boolean;
  mediaAccess(kind: MediaKind): 'granted' | 'denied' | 'restricted' | 'not-determined' | 'unknown';

  theme(): { source: 'system' | 'light' | 'dark'; dark: boolean };
  /** Colours the frames of the suite's own windows, and no other application's. */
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

  /** Shows a message as the system does, over everything and without the focus, until somebody has taken it away. */
  notify(notification: Notification): void;

  /** Opens an address in the system browser. Answers false when the shell has none to open. */
  openExternal(url: string): Promise<boolean>;
}
