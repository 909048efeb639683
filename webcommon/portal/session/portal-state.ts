import type { ModalType, StatusType } from '#design';
import { AppName } from '../apps/app-name.ts';
import type { AppSwitcherApp } from '../apps/app-switcher-app.ts';
import { noOrganisation, type OrgPermission } from '../apps/org-permission.ts';
import type { UserProfile } from './user-profile.ts';

/** State of the frame that doesn't depend on the page. */
export interface GlobalState {
  readonly toastMessage: ToastMessage;
  readonly loading: boolean;
  readonly currentLanguage: string;
  readonly modalsVisible: ModalsVisible;
  readonly errorPageVisible: ErrorPageVisible;
  /** The session has expired without a sign-out. */
  readonly tokenExpired: boolean;
  /** A support agent sees the portal as another user. */
  readonly isMasqueradeSession: boolean;
}

export interface ToastMessage {
  /** Message id of the title. If it is empty, `title` is used. */
  readonly id?: string;
  readonly title?: string;
  readonly content?: string;
  readonly messages?: readonly FeedbackMessage[];
  /** Kind of dialog. By default "informational". */
  readonly type?: ModalType;
  readonly callback?: () => void;
}

/** One line of a feedback dialog. Its text can be given by message id. */
export interface FeedbackMessage {
  readonly type: StatusType;
  readonly message: string | { readonly id: string; readonly defaultMessage?: string };
  readonly description?: string;
}

export interface ModalsVisible {
  readonly orgDetailsModal: boolean;
}

export interface ErrorPageVisible {
  readonly networkError: boolean;
  readonly defaultError: boolean;
  readonly maintenancePage: boolean;
}

/** The signed-in teacher and her organisation. */
export interface SessionState {
  /** Undefined until the session has been loaded. */
  readonly loggedIn: boolean | undefined;
  /** The services can't be reached, so it isn't known whether somebody is signed in. */
  readonly isUnreachable: boolean;
  /** The services haven't said yet whether somebody is signed in, although they have had time to. */
  readonly isLate: boolean;
  readonly profile: Partial<UserProfile>;
  readonly permissions: readonly OrgPermission[];
  readonly currentOrg: OrgPermission;
  readonly appConfig: { readonly apps: readonly AppSwitcherApp[]; readonly partnerApps: readonly AppSwitcherApp[] };
  /** The entries as the server sent them. */
  readonly appSwitcherConfig: readonly AppSwitcherApp[];
  /** An `AppName`, or the name of an entry. */
  readonly currentApp: string;
  readonly appSwitcherLoading: boolean;
  readonly appSwitcherError: boolean;
  /** Returns the organisations in the order of their menu. Sorting them is slow, so it waits until the menu opens. */
  readonly orgOptions: () => readonly OrgPermission[];
}

export type PortalState = GlobalState & SessionState;

export const initialGlobalState: GlobalState = {
  toastMessage: { id: '', content: '' },
  loading: false,
  currentLanguage: 'en',
  modalsVisible: { orgDetailsModal: false },
  errorPageVisible: { networkError: false, defaultError: false, maintenancePage: false },
  tokenExpired: false,
  isMasqueradeSession: false,
};

export const initialSessionState: SessionState = {
  loggedIn: undefined,
  isUnreachable: false,
  isLate: false,
  profile: {},
  permissions: [],
  currentOrg: noOrganisation,
  appConfig: { apps: [], partnerApps: [] },
  appSwitcherConfig: [],
  currentApp: AppName.COMMON,
  appSwitcherLoading: false,
  appSwitcherError: false,
  orgOptions: () => [],
};
