import styled from '@emotion/styled';
import { type ReactNode, useEffect, useEffectEvent, useRef } from 'react';
import { classes, TavloLoading } from '#design';
import { AppName } from '../apps/app-name.ts';
import { PANEL_MANAGEMENT_ROUTE, RESOURCE_LIBRARY_ROUTE, USER_MANAGEMENT_ROUTE } from '../apps/portal-apps.ts';
import { type ConsentSettings, CookieConsentProvider } from '../consent/cookie-consent-provider.tsx';
import { isMasqueradeSession, PortalHeader, type PortalHeaderProps } from '../header/portal-header.tsx';
import { appOrigin, getCurrentHref, replaceLocation } from '../page/addresses.ts';
import { initialGlobalState } from '../session/portal-state.ts';
import { useSessionContextOrWarn } from '../session/session-provider.tsx';
import {
  HEADER_HEIGHT,
  MASQUERADE_BORDER,
  MASQUERADE_RED,
  NARROW_HEADER_HEIGHT,
  SCROLL_BOX_CLASS,
} from './frame-look.ts';
import { GenericErrorPage } from './generic-error-page.tsx';
import { GlobalToast } from './global-toast.tsx';
import { PortalFooter } from './portal-footer.tsx';
import { useIsDrawn } from './use-is-drawn.ts';

export interface PortalLayoutProps extends Omit<PortalHeaderProps, 'navigate'>, ConsentSettings {
  children?: ReactNode;
  hideErrorPage?: boolean;
  hideGlobalToast?: boolean;
  hideGlobalLoader?: boolean;
  hideFooter?: boolean;
  /** Navigates within the app without reloading the page. */
  navigate?: (path: string, options?: { replace: boolean }) => void;
  /** Whether the page has its narrow layout, and whether it has a navigation, which is then a bar below the header. */
  mobileNavViewPort?: boolean;
  hasNavigation?: boolean;
  /** False while the page still loads. What is closed at first is drawn after its content. */
  hasContent?: boolean;
  /** No header: the page begins at the top. */
  hideHeader?: boolean;
}

/** The frame around every page of the maker's portal. */
export function PortalLayout({
  children,
  sessionContext,
  hideErrorPage = false,
  hideGlobalToast = false,
  hideGlobalLoader = false,
  hideFooter = false,
  navigate,
  mobileNavViewPort = false,
  hasNavigation = false,
  hideHeader = false,
  hasContent = true,
  languageCode,
  useCookies,
  telemetry,
  cookieService,
  consentService,
  ...header
}: PortalLayoutProps) {
  const pair = useSessionContextOrWarn(sessionContext);
  const [state, actions] = pair;
  const isDrawn = useIsDrawn(hasContent);
  const { defaultError, networkError } = state.errorPageVisible;
  const { showSimpleHeader = false } = header;
  const top = contentTop({ mobileNavViewPort, hasNavigation, showSimpleHeader, hideHeader });
  const content = useScrolledToTop();
  useOrganisationPages(state.currentOrg.org.id, state.currentApp, navigate);
  const hasToast = state.toastMessage !== initialGlobalState.toastMessage;
  const isMasquerade = !header.hideMasqueradeBanner && isMasqueradeSession(state) && state.loggedIn === true;
  const borders = isMasquerade ? 2 * MASQUERADE_BORDER : 0;
  return (
    <Root className={classes(isMasquerade && 'masquerade_border')}>
      {state.loading && !hideGlobalLoader && (
        <Loader>
          <TavloLoading size="large" />
        </Loader>
      )}
      <CookieConsentProvider {...{ languageCode, useCookies, telemetry, cookieService, consentService }}>
        <PortalHeader {...header} isDrawn={isDrawn} navigate={navigate} sessionContext={pair} />
        <Content
          ref={content}
          className={SCROLL_BOX_CLASS}
          style={{ marginTop: top, height: `calc(100dvh - ${top + borders}px)` }}
        >
          {(defaultError || networkError) && !hideErrorPage ? (
            <GenericErrorPage languageCode={languageCode} />
          ) : (
            <div className="portal-page">{children}</div>
          )}
          {!hideFooter && <PortalFooter languageCode={languageCode} />}
        </Content>
        {!hideGlobalToast && (isDrawn || hasToast) && (
          <GlobalToast toastMessage={state.toastMessage} setGlobalToast={actions.setGlobalToast} />
        )}
      </CookieConsentProvider>
    </Root>
  );
}

type Layout = Record<'mobileNavViewPort' | 'hasNavigation' | 'showSimpleHeader' | 'hideHeader', boolean>;

/** Distance from the top to the page's content, below the header and navigation. */
function contentTop({ mobileNavViewPort, hasNavigation, showSimpleHeader, hideHeader }: Layout): number {
  const hasNavigationBar = mobileNavViewPort && hasNavigation;
  if (hideHeader) return hasNavigationBar ? NARROW_HEADER_HEIGHT : 0;
  if (showSimpleHeader) return 64;
  if (hasNavigationBar) return 2 * NARROW_HEADER_HEIGHT;
  return mobileNavViewPort ? NARROW_HEADER_HEIGHT : HEADER_HEIGHT;
}

/** Scrolls to the top when the page changes. */
function useScrolledToTop() {
  const box = useRef<HTMLDivElement>(null);
  const address = getCurrentHref();
  // biome-ignore lint/correctness/useExhaustiveDependencies: a new address is a new page
  useEffect(() => {
    if (box.current?.scrollTop) box.current.scrollTop = 0;
  }, [address]);
  return box;
}

/** Apps whose pages depend on the organisation. After a change of organisation, their first page opens. */
const organisationRoutes: Readonly<Record<string, string>> = {
  [AppName.PANEL_MANAGEMENT]: PANEL_MANAGEMENT_ROUTE,
  [AppName.USER_MANAGEMENT]: USER_MANAGEMENT_ROUTE,
  [AppName.RESOURCE_LIBRARY]: RESOURCE_LIBRARY_ROUTE,
};

function useOrganisationPages(orgId: string, app: string, navigate: PortalLayoutProps['navigate']): void {
  const known = useRef('');
  const changed = useEffectEvent(() => {
    const route = organisationRoutes[app];
    if (orgId && known.current && route) {
      if (navigate) navigate(route, { replace: true });
      else replaceLocation(appOrigin() + route);
    }
    known.current = orgId;
  });
  // biome-ignore lint/correctness/useExhaustiveDependencies: runs when another organisation is chosen
  useEffect(() => changed(), [orgId]);
}

const Root = styled.div({
  position: 'relative',
  boxSizing: 'border-box',
  // Excludes the address bar of a phone's browser.
  height: '100dvh',
  overflow: 'hidden',
  '&.masquerade_border': { border: `${MASQUERADE_BORDER}px solid ${MASQUERADE_RED}` },
});

const Loader = styled.div({
  position: 'absolute',
  inset: 0,
  zIndex: 9999,
  display: 'grid',
  placeItems: 'center',
  background: 'rgba(0, 0, 0, 0.5)',
  '& i': { color: '#FFFFFF' },
});

const Content = styled.div({
  position: 'relative',
  display: 'flex',
  flexDirection: 'column',
  overflow: 'auto',
  background: '#F2F2F2',
  '&.noScroll': { overflow: 'hidden' },
  '& > .portal-page': { flexGrow: 1, width: '100%' },
});
