import { type ReactNode, useEffect, useState } from 'react';
import type { Formatter } from '#i18n';
import { HostKind, PortalLanguageProvider } from '#webcommon';
import {
  type AppName,
  browserUser,
  GenericErrorPage,
  getAppAddress,
  getConfigValue,
  getPortalAddress,
  openPage,
  PortalLayout,
  SessionProvider,
  useIsNarrow,
  usePwaInstall,
  useSessionContext,
} from '#webcommon/portal';
import { HostedPage } from './hosted-page.tsx';
import { findWayIn, type Landing, LandingPage } from './landing/landing-page.tsx';
import { LandingLoadingOverlay, LoadingOverlay, LoadingScreen } from './loading-screen.tsx';
import { pageLanguage } from './page-language.ts';
import { useStartView } from './use-start-view.ts';
import { findVisitorServices } from './visitor-services.ts';
import { keepInstalled, type WebStart } from './web-start.ts';

interface Props<Config extends object> {
  start: WebStart<Config>;
  currentApp: AppName;
  /** Path of the account page in the portal. */
  accountPath: string;
  /** Called with the settings before the app is first drawn, and again after another teacher has signed in. */
  onRestored(config: Config, formatter: Formatter): void;
  landing: Landing;
  /** Returns the target of the skip link in the loaded app. */
  findFirstControl(): HTMLElement | null;
  children: ReactNode;
}

/** A micro-app as a page of the maker's portal. Teachers see the app, visitors its landing page. */
export function WebPage<Config extends object>(props: Props<Config>) {
  const { start, onRestored, children } = props;
  if (start.host.kind === HostKind.ZT) {
    return (
      <HostedPage start={start} onRestored={onRestored}>
        {children}
      </HostedPage>
    );
  }
  return (
    <PortalLanguageProvider locale={pageLanguage()} texts={start.app.texts}>
      <SessionProvider session={start.session}>
        <FramedApp {...props} />
      </SessionProvider>
    </PortalLanguageProvider>
  );
}

function FramedApp<Config extends object>({
  start,
  currentApp,
  accountPath,
  onRestored,
  landing,
  findFirstControl,
  children,
}: Props<Config>) {
  const { isStandalone } = usePwaInstall();
  const [{ isUnreachable }] = useSessionContext();
  const isNarrow = useIsNarrow();
  const [isSigningOut, setSigningOut] = useState(false);
  const [visitorServices] = useState(findVisitorServices);
  const shows = useStartView(start, onRestored);
  useEffect(() => start.follow(), [start]);
  useEffect(() => keepInstalled(isStandalone), [isStandalone]);

  const portal = getConfigValue('PORTAL_DOMAIN') || '';
  const goTo = (address: string) => (isStandalone ? openPage(address) : location.assign(address));
  const isOfflineApp = shows === 'app' && isUnreachable;
  // An installed app has no landing page to show, and the sign-in can't be reached.
  const hasFailed = shows === 'error' || (shows === 'landing' && isStandalone && isUnreachable);
  return (
    <PortalLayout
      currentApp={currentApp}
      {...visitorServices}
      // An installed app leads visitors to the sign-in at once, but not while something runs on the page.
      isPWA={isStandalone && shows !== 'app' && !browserUser.isSignOutDue}
      hideAppSwitchIcon={isStandalone}
      hideFooter
      hasContent={shows !== 'nothing'}
      hideGlobalLoader
      mobileNavViewPort={isNarrow}
      // Keep the app visible when the network fails.
      hideErrorPage
      hidden={isOfflineApp}
      hideHeader={isOfflineApp}
      onClickAccount={() => goTo(portal + accountPath)}
      onClickLogo={() => goTo(portal)}
      onSkip={() => (shows === 'app' ? findFirstControl() : findWayIn())?.focus()}
      onSignOut={() => {
        setSigningOut(true);
        void start.signOut(isStandalone ? getAppAddress(start.app.name) : getPortalAddress());
      }}
    >
      {shows === 'app' && children}
      {shows === 'landing' && !isStandalone && <LandingPage app={start.app.name} landing={landing} />}
      {hasFailed && <GenericErrorPage />}
      {shows !== 'app' && isStandalone && !hasFailed && <LoadingScreen />}
      {shows === 'nothing' && !isStandalone && <LandingLoadingOverlay />}
      {isSigningOut && <LoadingOverlay />}
    </PortalLayout>
  );
}
