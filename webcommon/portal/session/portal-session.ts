import { createStore, type StoreApi } from 'zustand/vanilla';
import type { OrgPermission } from '../apps/org-permission.ts';
import { getOrgOptions, pickDefaultOrg, sortOrgsByName } from '../apps/organisations.ts';
import { getOwnApps, getPartnerApps, getRedirectApp } from '../apps/portal-apps.ts';
import { appOrigin, getCurrentOrgParam, getLoginUrl, isOnline, isPortalOrigin } from '../page/addresses.ts';
import { browserUser } from '../page/browser-user.ts';
import { CookieName, deleteCookie, getCookie, hasMasqueradeCookie } from '../page/cookies.ts';
import { CURRENT_ORG_KEY, getSessionItem, loginFlag, redirectRouteStore, setSessionItem } from '../page/kept-flags.ts';
import { parseUrl } from '../page/parse-url.ts';
import { type ApiError, handleApiError, outcomeOf } from '../requests/api-error.ts';
import { sessionApi } from '../requests/identity-api.ts';
import { reportExpiredSessionTo } from '../requests/portal-request.ts';
import { identifyTelemetryUser, portalTelemetry } from '../statistics/portal-telemetry.ts';
import type { PortalActions, SessionPair } from './portal-actions.ts';
import {
  type ErrorPageVisible,
  initialGlobalState,
  initialSessionState,
  type ModalsVisible,
  type PortalState,
  type ToastMessage,
} from './portal-state.ts';
import type { UserProfile } from './user-profile.ts';

export interface SessionOptions {
  skipAppSwitcher?: boolean;
  /** Navigates within the app without reloading the page. */
  navigate?: (path: string, options: { replace: boolean }) => void;
  /** Returns true if it has handled the error. */
  handleError?: (error: unknown) => boolean;
  /** For pages in another program, which opens the sign-in itself: called when the session has expired. */
  onExpired?: () => void;
  /** Resolves as soon as the page may be left. By default that is always so. */
  whenAtRest?: () => Promise<void>;
  /** The organisation to use. Takes precedence over all others. */
  currentOrgId?: string;
}

/** How long the page waits for the services before it shows what this browser has. */
export const PATIENCE = 1000;

const NO_PERMISSION = 'NO_PERMISSION';

/** The session of the signed-in teacher, and the dialogs that the frame shows. */
export class PortalSession implements PortalActions {
  readonly store: StoreApi<PortalState> = createStore<PortalState>(() => ({
    ...initialGlobalState,
    ...initialSessionState,
  }));
  readonly #options: SessionOptions;
  /** The session cookie that the profile belongs to. */
  #token = '';
  /** An expired session leads to the sign-in as soon as the page is at rest. */
  #isAsking = false;

  constructor(options: SessionOptions = {}) {
    this.#options = options;
  }

  /** Whether somebody, perhaps another teacher, has signed in again in another tab. */
  get isReplaced(): boolean {
    const token = getCookie(CookieName.SESSION);
    return this.store.getState().loggedIn === true && token !== '' && token !== this.#token;
  }

  get pair(): SessionPair {
    return [this.store.getState(), this];
  }

  /** Loads the session and observes it. Call the returned function when the page closes. */
  start(): () => void {
    reportExpiredSessionTo(this);
    cleanAddress();
    const forget = () => loginFlag.clear();
    const retry = () => this.store.getState().loggedIn === undefined && void this.bootstrapSession();
    window.addEventListener('beforeunload', forget);
    window.addEventListener('online', retry);
    void this.bootstrapSession();
    return () => {
      window.removeEventListener('beforeunload', forget);
      window.removeEventListener('online', retry);
      reportExpiredSessionTo(undefined);
    };
  }

  /**
   * Loads the session and the profile. Never rejects. If the services can't be reached, it stays unknown whether
   * somebody is signed in.
   */
  async bootstrapSession(): Promise<void> {
    const { skipAppSwitcher = false, handleError } = this.#options;
    if (isOnline()) this.setGlobalLoading(true);
    const token = getCookie(CookieName.SESSION);
    const late = setTimeout(() => this.store.setState({ isLate: true }), PATIENCE);
    try {
      const { profile, permissions, currentOrg } = await this.#readSession();
      this.#token = token;
      // A support agent in a masquerade session isn't the teacher.
      if (!hasMasqueradeCookie()) browserUser.remember(profile.id, token);
      this.#takeProfile(profile, permissions, currentOrg);
      if (currentOrg.org.id && !skipAppSwitcher) void this.fetchAppSwitcherConfig(currentOrg.org.id);
      identifyNowOrLater(() => identifyTelemetryUser(permissions, profile, currentOrg));
      loginFlag.loggedIn();
      void this.#returnToRoute();
    } catch (error) {
      console.error('The session could not be read:', error);
      portalTelemetry.telemetry.clearUser?.();
      const isOutage = !saysSignedOut(error, token);
      if (!isOutage) {
        if (getCookie(CookieName.SNOOZED_ALERTS)) deleteCookie(CookieName.SNOOZED_ALERTS);
        this.store.setState({ loggedIn: false, isUnreachable: false });
        if (!skipAppSwitcher) void this.fetchAppSwitcherConfig();
      } else if (this.store.getState().loggedIn === undefined) this.store.setState({ isUnreachable: true });
      const isSettled = handleError?.(error) === true;
      if (!isSettled && isOutage) handleApiError({ error: error as ApiError }, this);
    } finally {
      clearTimeout(late);
      this.store.setState({ isLate: false });
      this.setGlobalLoading(false);
    }
  }

  triggerTokenExpiredError = (tokenExpired: boolean): void => {
    this.store.setState({ tokenExpired });
    // Any of the app's tabs clears the flag when it closes, so check the state, too.
    const wasSignedIn = this.store.getState().loggedIn === true || loginFlag.isExpiredFromLoggedIn();
    if (!tokenExpired || !wasSignedIn) return;
    deleteCookie(CookieName.SESSION);
    loginFlag.clear();
    void this.#askToSignIn();
  };

  /** The teacher may have signed in again in another tab before the page is at rest. */
  async #askToSignIn(): Promise<void> {
    if (this.#isAsking) return;
    this.#isAsking = true;
    // Empty, unless the browser refuses to delete the cookie.
    const expired = getCookie(CookieName.SESSION);
    await this.#options.whenAtRest?.();
    this.#isAsking = false;
    if (getCookie(CookieName.SESSION) !== expired) {
      await this.bootstrapSession();
      return;
    }
    // A later request finds again that the session has expired.
    if (!isOnline()) return;
    if (this.#options.onExpired) {
      this.#options.onExpired();
      return;
    }
    const { appSwitcherConfig, currentApp } = this.store.getState();
    if (appSwitcherConfig.some(({ name }) => name === currentApp)) redirectRouteStore.save();
    location.assign(getLoginUrl('expired=true'));
  }

  setGlobalLoading = (loading: boolean): void => this.store.setState({ loading });

  setGlobalToast = (toastMessage: ToastMessage = {}): void => this.store.setState({ toastMessage });

  toggleModalsVisible = (visible: Partial<ModalsVisible>): void =>
    this.store.setState(({ modalsVisible }) => ({ modalsVisible: { ...modalsVisible, ...visible } }));

  toggleErrorPage = (visible: Partial<ErrorPageVisible>): void =>
    this.store.setState(({ errorPageVisible }) => ({ errorPageVisible: { ...errorPageVisible, ...visible } }));

  setMasqueradeSession = (isMasqueradeSession: boolean): void => this.store.setState({ isMasqueradeSession });

  updateCurrentLanguage = (currentLanguage: string): void => this.store.setState({ currentLanguage });

  setCurrentApp = (currentApp: string): void => this.store.setState({ currentApp });

  setCurrentOrg = (currentOrg: OrgPermission): void => this.store.setState({ currentOrg });

  fetchAppSwitcherConfig = async (orgId?: string): Promise<void> => {
    this.store.setState({ appSwitcherLoading: true });
    try {
      const answer = await sessionApi.getUserApps(orgId);
      const apps = Array.isArray(answer) ? answer : [];
      this.store.setState({
        appSwitcherConfig: apps,
        appConfig: { apps: getOwnApps(apps), partnerApps: getPartnerApps(apps) },
        appSwitcherLoading: false,
        appSwitcherError: false,
      });
    } catch (error) {
      console.error('The app list could not be read:', error);
      this.store.setState({ appSwitcherLoading: false, appSwitcherError: true });
    }
  };

  async #readSession(): Promise<{ profile: UserProfile; permissions: OrgPermission[]; currentOrg: OrgPermission }> {
    const asked = getCurrentOrgParam();
    if (asked) setSessionItem(CURRENT_ORG_KEY, asked);
    const [profile, answer] = await Promise.all([sessionApi.getUserProfile(), sessionApi.getUserPermissions()]);
    if (!profile?.id || !Array.isArray(answer)) throw new Error('The services answered with something else');
    if (answer.every((each) => each.permissions.length === 0)) throw new Error(NO_PERMISSION);
    const currentOrg = this.#chooseOrg(answer, profile.defaultOrgPrn || '');
    if (!currentOrg) throw new Error(NO_PERMISSION);
    return { profile, permissions: answer, currentOrg };
  }

  #chooseOrg(permissions: readonly OrgPermission[], defaultOrgPrn: string): OrgPermission | undefined {
    const preferred = this.#options.currentOrgId ?? getSessionItem(CURRENT_ORG_KEY);
    const found = permissions.find(({ org }) => org.id === preferred);
    if (found) return found;
    const defaultOrg = pickDefaultOrg(defaultOrgPrn, sortOrgsByName(permissions));
    if (preferred) deleteCookie(CookieName.CURRENT_ORG);
    else if (defaultOrg) setSessionItem(CURRENT_ORG_KEY, defaultOrg.org.id);
    return defaultOrg;
  }

  #takeProfile(profile: UserProfile, permissions: readonly OrgPermission[], currentOrg: OrgPermission): void {
    this.store.setState((before) => ({
      profile,
      permissions,
      currentOrg,
      orgOptions: () => getOrgOptions(permissions, before.currentOrg, undefined, profile.defaultOrgPrn),
      loggedIn: true,
      isUnreachable: false,
    }));
  }

  /** Returns to the page that the teacher was on before the sign-in. */
  async #returnToRoute(): Promise<void> {
    await this.#options.whenAtRest?.();
    const route = redirectRouteStore.get();
    if (!route) return;
    const app = getRedirectApp();
    redirectRouteStore.clear();
    // She is already there. The page knows its app better than its path does.
    if (route === location.pathname + location.search) return;
    this.setCurrentApp(app);
    // With the origin, because a route that begins with two slashes would mean another host.
    if (isPortalOrigin() && this.#options.navigate) this.#options.navigate(route, { replace: true });
    else location.assign(appOrigin() + route);
  }
}

/**
 * Whether an error means that no teacher is signed in. Failures of the service don't, unless there is no session
 * cookie.
 */
function saysSignedOut(error: unknown, token: string): boolean {
  const outcome = outcomeOf(error as ApiError);
  if (outcome !== 'other') return outcome === 'expired-session';
  return token === '' || (error as Error).message === NO_PERMISSION;
}

/** Removes the code that a sign-in adds to the address. It isn't needed, because the session is in the cookies. */
function cleanAddress(): void {
  const url = parseUrl();
  const isExpired = url.getSearchParam('state')?.includes('expired') ?? false;
  const unwanted = ['code', ...(isExpired ? ['state'] : [])];
  if (!unwanted.some((name) => url.getSearchParam(name) !== undefined)) return;
  history.replaceState(history.state, '', url.getPathnameTailWithOmitSearchParams(unwanted).replace(/^\/+/, '/'));
}

function identifyNowOrLater(identify: () => void): void {
  const { telemetry } = portalTelemetry;
  if (telemetry.identifyUser) identify();
  else telemetry.mixpanelIdentify = identify;
}
