import type { OrgPermission } from '../apps/org-permission.ts';
import type { ErrorPageVisible, ModalsVisible, PortalState, ToastMessage } from './portal-state.ts';

export interface GlobalActions {
  triggerTokenExpiredError(expired: boolean): void;
  setGlobalLoading(loading: boolean): void;
  /** Without a message the toast goes. */
  setGlobalToast(message?: ToastMessage): void;
  toggleModalsVisible(visible: Partial<ModalsVisible>): void;
  toggleErrorPage(visible: Partial<ErrorPageVisible>): void;
  setMasqueradeSession(isMasqueradeSession: boolean): void;
  updateCurrentLanguage(language: string): void;
}

export interface SessionActions {
  setCurrentApp(app: string): void;
  setCurrentOrg(org: OrgPermission): void;
  /** Settles when the entries are there or can't be had; it never fails. */
  fetchAppSwitcherConfig(orgId?: string): Promise<void>;
}

export type PortalActions = GlobalActions & SessionActions;

/** What every part of the frame reads and changes the session through. */
export type SessionPair = readonly [state: PortalState, actions: PortalActions];
