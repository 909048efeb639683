/*
 * Mounts the portal's frame in the browser with a made-up session. The query is read first, then
 * the session's store is filled, and only then is the tree rendered, so the first render already
 * finds the teacher, her schools and the apps.
 */
import { createRoot } from 'react-dom/client';
import type { CatalogFamily } from '#i18n';
import { portalMessages } from '#i18n/portal';
import { PortalLanguageProvider } from '#webcommon';
import { CookieService, noOrganisation, PortalLayout, PortalSession, SessionProvider } from '../index.ts';

/**
 * Shows the portal's frame around an empty page, for a teacher with two schools: `?locale=ar`, `?signed-out`,
 * `?masquerade`, `?error`.
 */
const asked = new URLSearchParams(location.search);
const session = new PortalSession();
/**
 * Starts from noOrganisation, so that a new field there needs no change here.
 */
const school = (id: string, name: string) => ({
  org: { ...noOrganisation.org, id, name, prn: `prn:${id}`, orgType: 'School' },
  permissions: ['portal:AdminToolsLogin'],
});
const schools = [school('1', 'Lindenschule Hamburg'), school('2', 'Riverside High School')];
/**
 * Has one app for each launch style. The const assertion keeps those strings as literal types;
 * widened to string, they wouldn't fit LaunchStyle.
 */
const apps = [
  { name: 'Spinner', icon: 'icon-reload', loginUrl: '/spinner', launchStyle: 'SAME_TAB_ONLY' },
  { name: 'Timer', icon: 'icon-timer-presets', loginUrl: '/timer', launchStyle: 'SAME_TAB_WITH_NEW_TAB_OPTIONAL' },
  { name: 'Learn', icon: 'icon-academy', loginUrl: '/learn', launchStyle: 'NEW_TAB_ONLY' },
] as const;
// The flags are tested by presence, so ?error works without a value, and ?error=false switches the
// error on too.
session.store.setState({
  loggedIn: !asked.has('signed-out'),
  profile: { displayName: 'Maria Lindqvist', firstName: 'Maria', lastName: 'Lindqvist' },
  permissions: schools,
  orgOptions: () => schools,
  currentOrg: schools[0],
  currentApp: 'Spinner',
  appSwitcherConfig: apps,
  appConfig: { apps, partnerApps: [] },
  isMasqueradeSession: asked.has('masquerade'),
  errorPageVisible: { networkError: asked.has('error'), defaultError: false, maintenancePage: false },
});

// The page must contain an element with the id "root", or createRoot throws. A missing locale is
// passed as undefined instead of null.
createRoot(document.getElementById('root')!).render(
  <PortalLanguageProvider locale={asked.get('locale') ?? undefined} texts={portalMessages as CatalogFamily}>
    <SessionProvider session={session}>
      <PortalLayout cookieService={new CookieService()} currentApp="Spinner" />
    </SessionProvider>
  </PortalLanguageProvider>,
);
