import type { SignInStatus } from './sign-in-status.ts';
import type { ValueOf } from './values.ts';

/** What a micro-app and the page around it say to each other. */
export const AppMessageType = {
  /** The app is ready to be seen. */
  AppReady: 'qvn.v1.appLoaded',
  /** The app can't start; the host offers another try. */
  AuthError: 'qvn.v1.authError',
  /** The teacher's session has ended; the host offers the sign-in. */
  QTSAuthTimeout: 'qvn.v1.authTimeout',
  /** The same for the whiteboard app, which knows it under this name. */
  AuthTimeout: 'qvn.v1.authTimout',
  /** The app has no connection; the host offers another try. */
  Offline: 'qvn.v1.offline',
  /** One more window of the app. */
  OpenNew: 'qvn.v1.openNew',
  /** Which language? The answer bears the same name. */
  AppLocale: 'qvn.v1.appLocale',
  AppCounts: 'qvn.v1.appCounts',
  GetWindowIds: 'qvn.v1.windowIds',
  UserSignInStatus: 'qvn.v1.userSignInStatus',
  IframeInteraction: 'iframe-interaction',
} as const;
export type AppMessageType = ValueOf<typeof AppMessageType>;

/** How many windows of each micro-app are open, and may be. */
export interface AppCounts {
  type: typeof AppMessageType.AppCounts;
  spinnerCount: number;
  spinnerMaxCount: number;
  timerCount: number;
  timerMaxCount: number;
  /** The open windows of the app that hears it. */
  idList: readonly number[];
}

export interface WindowIds {
  type: typeof AppMessageType.GetWindowIds;
  windowId: number;
  /** The window from which this one was opened; none for one from the launcher. */
  triggerWindowId?: number;
  idList: readonly number[];
}

/** From the host to the app. */
export type HostMessage =
  | AppCounts
  | WindowIds
  | { type: typeof AppMessageType.AppLocale; locale: string }
  | { type: typeof AppMessageType.UserSignInStatus; signInStatus: SignInStatus };

/** From the app to the host. */
export interface AppMessage {
  type: AppMessageType;
  /** The name that the host gave the app's frame. */
  name: string;
}

const hostMessages: readonly unknown[] = [
  AppMessageType.AppCounts,
  AppMessageType.GetWindowIds,
  AppMessageType.AppLocale,
  AppMessageType.UserSignInStatus,
];

/** A page hears all sorts of messages. */
export function isHostMessage(data: unknown): data is HostMessage {
  return typeof data === 'object' && data !== null && hostMessages.includes((data as HostMessage).type);
}
