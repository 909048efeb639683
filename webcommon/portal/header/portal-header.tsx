/*
 * Connects the header bar to the session: state flows down into the bar, the dialogs and the app
 * switcher, and clicks come back as session actions or navigation. On arrival it reports the
 * current app and takes over an organisation passed in the address. Handlers record their
 * telemetry first and then, for changes that may leave the page, go through one function that lets
 * the page intercept them. The chosen organisation lives in two places, the session state and the
 * tab's storage, and both are written together when the user switches.
 */
import { useEffect, useEffectEvent, useState } from 'react';
import { withQuery } from '#design';
import { PortalAppSwitcher, type PortalAppSwitcherProps } from '../app-switcher/portal-app-switcher.tsx';
import { getCurrentApp } from '../apps/portal-apps.ts';
import { MASQUERADE_BORDER } from '../frame/frame-look.ts';
import { MASQUERADE_ORG_KEY, MasqueradeBar } from '../masquerade/masquerade-bar.tsx';
import { OrgDetailsModal } from '../organisation/org-details-modal.tsx';
import { getConfigValue, goToSignInOrOut, isPortalOrigin } from '../page/addresses.ts';
import { browserUser } from '../page/browser-user.ts';
import { CookieName, getCookie, hasMasqueradeCookie } from '../page/cookies.ts';
import { CURRENT_ORG_KEY, getSessionItem, loginFlag, setSessionItem } from '../page/kept-flags.ts';
import { parseUrl } from '../page/parse-url.ts';
import type { SessionPair } from '../session/portal-actions.ts';
import { useSessionContextOrWarn } from '../session/session-provider.tsx';
import { portalTelemetry } from '../statistics/portal-telemetry.ts';
import { TavloHeader, type TavloHeaderProps } from './header-bar.tsx';
import { TavloSimpleHeader } from './simple-header.tsx';

/**
 * Passed on to the bar through the rest props, so a name added here reaches it without further
 * code. The style is the exception, as it is merged with the header's own.
 */
type BarProps = Pick<
  TavloHeaderProps,
  | 'role'
  | 'className'
  | 'style'
  | 'isModalHeader'
  | 'notificationCount'
  | 'onNotificationClick'
  | 'onSkip'
  | 'scrollWrapperSelector'
>;
type SwitcherProps = Pick<PortalAppSwitcherProps, 'navigate' | 'openWindow' | 'onClickAppItem' | 'onClickPartnerApp'>;

export interface PortalHeaderProps extends BarProps, SwitcherProps {
  sessionContext?: SessionPair;
  currentApp?: string;
  /** False until the page has been drawn. Dialogs and the app list wait for that while they are closed. */
  isDrawn?: boolean;
  /** Hides the bar but keeps dialogs and banners. */
  hidden?: boolean;
  /**
   * Replaces the bar and also drops the organisation dialog. The app switcher remains unless
   * hideAppSwitchIcon is set.
   */
  showSimpleHeader?: boolean;
  hideMasqueradeBanner?: boolean;
  /**
   * The bar then gets an empty list, for which the organisation switcher draws nothing.
   */
  hideOrgSwitcher?: boolean;
  /**
   * Removes the app list along with its button, and spares fetching its configuration after a
   * change of organisation.
   */
  hideAppSwitchIcon?: boolean;
  signInRedirectUrl?: string;
  signOutRedirectUrl?: string;
  /** Whether the page runs as an installed app, which has no landing page for visitors. */
  isPWA?: boolean;
  /** Gets each navigation instead of running it, for pages that may have unsaved changes. */
  navigationInterceptorWrapper?: (action: () => void) => unknown;
  /**
   * Runs instead of the default sign-out, so the login flag, the remembered user and the kept
   * organisation are then left as they are.
   */
  onSignOut?: () => void;
  /**
   * Also replaces the closing of the app switcher, which is part of the default action.
   */
  onClickLogo?: () => void;
  onClickAccount?: () => void;
  /**
   * Called after the new organisation has been stored and set. The app switcher's configuration is
   * then not fetched here.
   */
  onSelectOrg?: (org: SessionPair[0]['currentOrg']) => void;
}

/** The header of each portal page, connected to the session. */
export function PortalHeader({
  sessionContext,
  currentApp,
  isDrawn = true,
  hidden = false,
  showSimpleHeader = false,
  hideMasqueradeBanner = false,
  hideOrgSwitcher = false,
  hideAppSwitchIcon = false,
  signInRedirectUrl,
  signOutRedirectUrl,
  isPWA = false,
  navigate,
  navigationInterceptorWrapper,
  openWindow,
  onSignOut,
  onClickLogo,
  onClickAccount,
  onSelectOrg,
  onClickAppItem,
  onClickPartnerApp,
  style,
  ...bar
}: PortalHeaderProps) {
  const pair = useSessionContextOrWarn(sessionContext);
  const [state, actions] = pair;
  // Shared by the button in the bar, which toggles it, and the app switcher, which gets the
  // setter.
  const [isSwitcherOpen, setSwitcherOpen] = useState(false);
  const { loggedIn, loading, permissions, currentOrg, profile } = state;
  const isMasquerade = isMasqueradeSession(state);
  // The sign-in would lead her straight back to this page.
  const hasUnknownSession = loggedIn === undefined && getCookie(CookieName.SESSION) !== '';

  // Runs when the header mounts. Its effect must stay above the one for permissions: React runs
  // the effects of a component in order, so an organisation from the address is already stored
  // when followPermissions reads it.
  const arrive = useEffectEvent(() => {
    actions.setCurrentApp(currentApp ?? getCurrentApp(state.appSwitcherConfig));
    keepOrgOfAddress();
  });
  useEffect(() => arrive(), []);

  // Restores the kept organisation in a masquerade session; others end at the cookie check. If the
  // kept id is not among the permissions, for example because they have not loaded yet, the
  // current organisation stays until the permissions change.
  const followPermissions = useEffectEvent(() => {
    actions.setMasqueradeSession(hasMasqueradeCookie());
    if (!hasMasqueradeCookie()) return;
    const wanted = getSessionItem(CURRENT_ORG_KEY);
    const org = permissions.find((each) => each.org.id === wanted);
    if (org) actions.setCurrentOrg(org);
  });
  // biome-ignore lint/correctness/useExhaustiveDependencies: other permissions may allow other organisations
  useEffect(() => followPermissions(), [permissions]);

  // Waits for a definite false. While loggedIn is undefined the session is still unknown, and a
  // redirect would send away users who may be signed in.
  useEffect(() => {
    if (isPWA && !loading && loggedIn === false) goToSignInOrOut(true, signInRedirectUrl);
  }, [isPWA, loading, loggedIn, signInRedirectUrl]);

  // The wrapper decides whether and when the action runs, so an action must not assume that it
  // follows the click at once. What must happen regardless belongs before this call, as the
  // telemetry does.
  const intercepted = (action: () => void) => {
    if (navigationInterceptorWrapper) navigationInterceptorWrapper(action);
    else action();
  };
  // Stays within the app if the page is on the portal's origin and has a navigate function;
  // otherwise it loads the portal's address. With organisation 7, the home page then gets
  // currentOrg=7 in its query, which keepOrgOfAddress picks up on arrival. The account page gets
  // no such parameter.
  const goToPortal = (path: '/' | '/account') => {
    actions.setCurrentApp('common');
    if (isPortalOrigin() && navigate) return navigate(path);
    const portal = getConfigValue('PORTAL_DOMAIN') || '';
    const isHome = path === '/';
    const address = isHome ? portal : portal + path;
    location.assign(isHome && currentOrg.org.id ? withQuery(address, 'currentOrg', currentOrg.org.id) : address);
  };
  // Forgets what the browser keeps about the user before leaving for the sign-out, since the
  // navigation ends this page.
  const signOut = () => {
    loginFlag.clear();
    browserUser.forget();
    setSessionItem(CURRENT_ORG_KEY, '');
    goToSignInOrOut(false, signOutRedirectUrl);
  };
  // An id that is not among the permissions is ignored, without telemetry. Storage and state are
  // both changed inside the intercepted action, so a page that holds the action back keeps its old
  // organisation in both.
  const selectOrg = (orgId: string) => {
    const chosen = permissions.find(({ org }) => org.id === orgId);
    if (!chosen) return;
    portalTelemetry.switchOrgView({ from: currentOrg.org.name, to: chosen.org.name });
    intercepted(() => {
      setSessionItem(CURRENT_ORG_KEY, orgId);
      actions.setCurrentOrg(chosen);
      if (onSelectOrg) onSelectOrg(chosen);
      else if (!hideAppSwitchIcon) void actions.fetchAppSwitcherConfig(orgId);
    });
  };

  // The masquerade bar and the room for its border depend on the same three conditions, so they
  // appear together. Dialog and app list are drawn early if they are opened before the page has
  // been drawn.
  return (
    <>
      {!hideMasqueradeBanner && isMasquerade && loggedIn && (
        <MasqueradeBar
          profile={profile}
          currentOrg={currentOrg}
          updateGlobalLoadingStatus={actions.setGlobalLoading}
          setGlobalModalProps={actions.setGlobalToast}
          setMasqueradeSession={actions.setMasqueradeSession}
        />
      )}
      {showSimpleHeader ? (
        <TavloSimpleHeader />
      ) : (
        <>
          <TavloHeader
            {...bar}
            style={{
              ...style,
              // Leave room for the masquerade border on both sides.
              ...(isMasquerade &&
                loggedIn &&
                !hideMasqueradeBanner && {
                  width: `calc(100% - ${2 * MASQUERADE_BORDER}px)`,
                  marginTop: MASQUERADE_BORDER,
                }),
              ...(hidden && { display: 'none' }),
            }}
            profile={profile}
            orgsList={hideOrgSwitcher ? [] : permissions}
            sortedOrgs={state.orgOptions}
            currentOrg={currentOrg}
            signedIn={loggedIn}
            hideAppSwitchIcon={hideAppSwitchIcon}
            appSwitcherOpen={isSwitcherOpen}
            toggleAppSwitcher={() => setSwitcherOpen((isOpen) => !isOpen)}
            disableSignOut={hasMasqueradeCookie()}
            handleSignIn={
              hasUnknownSession
                ? undefined
                : () => {
                    portalTelemetry.signIn();
                    goToSignInOrOut();
                  }
            }
            handleSignOut={() => {
              portalTelemetry.signOut();
              intercepted(onSignOut ?? signOut);
            }}
            handleClickAccount={() => {
              portalTelemetry.goToAccounts();
              intercepted(onClickAccount ?? (() => goToPortal('/account')));
            }}
            handleClickLogo={() => {
              portalTelemetry.goToHomepage();
              intercepted(
                onClickLogo ??
                  (() => {
                    // Navigation within the app doesn't reload the page, so an open app switcher
                    // has to be closed explicitly.
                    setSwitcherOpen(false);
                    goToPortal('/');
                  }),
              );
            }}
            handleOrgDetailsClick={() => {
              portalTelemetry.viewOrgDetails();
              // The dialog below reads this flag from the session state, so other code with the
              // session's actions can open it as well.
              actions.toggleModalsVisible({ orgDetailsModal: true });
            }}
            handleOrgSelect={selectOrg}
          />
          {(isDrawn || state.modalsVisible.orgDetailsModal) && (
            <OrgDetailsModal
              modalVisible={state.modalsVisible.orgDetailsModal}
              onModalClose={() => actions.toggleModalsVisible({ orgDetailsModal: false })}
              navigate={navigate}
              lang={profile.languageCode}
              orgId={currentOrg.org.id}
            />
          )}
        </>
      )}
      {!hideAppSwitchIcon && (isDrawn || isSwitcherOpen) && (
        <PortalAppSwitcher
          loginContext={pair}
          appSwitcherOpen={isSwitcherOpen}
          onAppSwitcherToggle={setSwitcherOpen}
          {...{ onClickAppItem, onClickPartnerApp, navigationInterceptorWrapper, navigate, openWindow }}
        />
      )}
    </>
  );
}

/** Whether a support agent sees the portal as another user. */
export function isMasqueradeSession({ isMasqueradeSession: known }: { isMasqueradeSession?: boolean }): boolean {
  // The cookie counts while the session has no value yet. A known false wins over the cookie,
  // because ?? replaces null and undefined alone.
  return known ?? hasMasqueradeCookie();
}

/**
 * Another page of the portal may pass an organisation in the address. Keeps it for this tab and removes it from the
 * address.
 */
function keepOrgOfAddress(): void {
  // The two parameters are independent: with currentOrg=7 alone, 7 is kept for the tab and the
  // support organisation in local storage stays as it was.
  const url = parseUrl();
  const [org, supportOrg] = ['currentOrg', 'orgSupportOrgId'].map(url.getSearchParam);
  if (org !== undefined) setSessionItem(CURRENT_ORG_KEY, org);
  if (supportOrg !== undefined) localStorage.setItem(MASQUERADE_ORG_KEY, supportOrg);
  // An address with neither parameter keeps its query. Otherwise the whole query and the fragment
  // are dropped, as the new address consists of origin and path.
  if (org === undefined && supportOrg === undefined) return;
  // With the origin, because a path that begins with two slashes would mean another host.
  history.pushState(null, '', location.origin + location.pathname);
}
