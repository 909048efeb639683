import type { OrgPermission } from '../apps/org-permission.ts';
import type { ErrorPageVisible, ModalsVisible, PortalState, ToastMessage } from './portal-state.ts';

export interface GlobalActions {
  triggerTokenExpiredError(expired: boolean): void;
  setGlobalLoading(loading: boolean): void;
  /** Closes the dialog if there is no message. */
  setGlobalToast(message?: ToastMessage): void;
  toggleModalsVisible(visible: Partial<ModalsVisible>): void;
  toggleErrorPage(visible: Partial<ErrorPageVisible>): void;
  setMasqueradeSession(isMasqueradeSession: boolean): void;
  updateCurrentLanguage(language: string): void;
}

interface SessionActions {
  setCurrentApp(app: string): void;
  setCurrentOrg(org: OrgPermission): void;
  /** Loads the entries of the app switcher. Resolves when this is done or has failed; never rejects. */
  fetchAppSwitcherConfig(orgId?: string): Promise<void>;
}

export type PortalActions = GlobalActions & SessionActions;

/** The session's state with the functions that change it. */
export type SessionPair = readonly [state: PortalState, actions: PortalActions];
