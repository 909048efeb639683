import { type ReactNode, useEffect, useEffectEvent, useState } from 'react';
import { type CatalogFamily, type Formatter, useFormatterOf } from '#i18n';
import { PortalLanguageProvider } from '#webcommon';
import {
  type AppName,
  CookieName,
  getConfigValue,
  getCookie,
  isOnline,
  openPage,
  PortalLayout,
  SessionProvider,
  useIsNarrow,
  usePwaInstall,
  useSessionContext,
} from '#webcommon/portal';
import { findWayIn, type Landing, LandingPage } from './landing/landing-page.tsx';
import { LandingLoadingOverlay, LoadingScreen } from './loading-screen.tsx';
import { findVisitorServices } from './visitor-services.ts';
import { keepInstalled, type WebStart } from './web-start.ts';

interface Props<Config extends object> {
  start: WebStart<Config>;
  currentApp: AppName;
  /** The teacher's account, below the portal's address. */
  accountPath: string;
  /** Takes the settings, before anything is drawn from them, and again when somebody else has signed in. */
  onRestored(config: Config, formatter: Formatter): void;
  landing: Landing;
  /** Where the keyboard goes from the skip link once the app stands. */
  findFirstControl(): HTMLElement | null;
  children: ReactNode;
}

/** A micro-app as a page of the maker's portal: for a teacher the app, for a visitor what it can do. */
export function WebPage<Config extends object>(props: Props<Config>) {
  return (
    <PortalLanguageProvider texts={props.start.app.texts}>
      <SessionProvider session={props.start.session}>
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
  const [{ loggedIn, isUnreachable }] = useSessionContext();
  const isNarrow = useIsNarrow();
  const [visitorServices] = useState(findVisitorServices);
  const shows = useShown(start, onRestored);
  useEffect(() => start.follow(), [start]);
  useEffect(() => keepInstalled(isStandalone), [isStandalone]);

  const portal = getConfigValue('PORTAL_DOMAIN') || '';
  const goTo = (address: string) => (isStandalone ? openPage(address) : location.assign(address));
  const isOfflineApp = shows === 'app' && isUnreachable;
  return (
    <PortalLayout
      currentApp={currentApp}
      {...visitorServices}
      isPWA={isStandalone}
      hideAppSwitchIcon={isStandalone}
      hideFooter
      hideGlobalLoader
      mobileNavViewPort={isNarrow}
      // What runs in the app goes on, whatever becomes of the network.
      hideErrorPage={shows === 'app'}
      hidden={isOfflineApp}
      hideHeader={isOfflineApp}
      onClickAccount={() => goTo(portal + accountPath)}
      onClickLogo={() => goTo(portal)}
      onSkip={() => (shows === 'app' ? findFirstControl() : findWayIn())?.focus()}
      onSignOut={() => void start.signOut(isStandalone ? `${location.origin}/` : `${portal}/`)}
    >
      {shows === 'app' && children}
      {shows === 'landing' && !isStandalone && <LandingPage landing={landing} />}
      {shows !== 'app' && isStandalone && <LoadingScreen />}
      {shows === 'nothing' && (loggedIn || !isUnreachable) && !isStandalone && <LandingLoadingOverlay />}
    </PortalLayout>
  );
}

/** The app as soon as its settings are there; the landing page for those who aren't signed in. */
function useShown<Config extends object>(start: WebStart<Config>, onRestored: Props<Config>['onRestored']) {
  const formatter = useFormatterOf<CatalogFamily>();
  const [{ loggedIn, isUnreachable }] = useSessionContext();
  const [restoredFor, setRestoredFor] = useState<string>();
  const { user } = start;
  const isKnown = user !== undefined && (user !== '' || !isOnline());
  const restore = useEffectEvent(async (userId: string) => {
    const config = await start.restore(userId, formatter);
    if (start.user !== userId) return;
    onRestored(config, formatter);
    setRestoredFor(userId);
  });
  useEffect(() => {
    if (isKnown) restore(user).catch((error) => console.error('The settings can not be restored', error));
  }, [isKnown, user]);
  if (isKnown) return restoredFor === user ? 'app' : 'nothing';
  // Whoever has no session needn't wait for the services to say so.
  const isVisitor = loggedIn === false || (!isUnreachable && getCookie(CookieName.SESSION) === '');
  return isVisitor ? 'landing' : 'nothing';
}
