/*
 * Connects the app switcher's drawer to the session: it turns the configured apps into entries
 * with an icon and an address, and decides what a click does. A click on one of the portal's own
 * apps goes through the interceptor, if there is one, and then to onClickAppItem or the default
 * openApp. Partner apps take a separate path without the interceptor. The session is only read,
 * except that openApp records the new current app.
 */
import { withQuery } from '#design';
import { useFormatter } from '#i18n/portal';
import { type AppSwitcherApp, LaunchStyle } from '../apps/app-switcher-app.ts';
import type { OrgPermission } from '../apps/org-permission.ts';
import { getCurrentApp } from '../apps/portal-apps.ts';
import { isPortalOrigin } from '../page/addresses.ts';
import { goToPage, openPage } from '../page/links.ts';
import { getPathname } from '../page/parse-url.ts';
import type { SessionPair } from '../session/portal-actions.ts';
import { portalTelemetry } from '../statistics/portal-telemetry.ts';
import { TavloAppSwitcher } from './app-switcher.tsx';
import type { AppSwitcherItem } from './app-switcher-entry.tsx';

type AppAction = (item: AppSwitcherItem, newTab: boolean, org: OrgPermission) => void;

export interface PortalAppSwitcherProps {
  loginContext: SessionPair;
  appSwitcherOpen: boolean;
  onAppSwitcherToggle: (open: boolean) => void;
  /**
   * Replaces openApp entirely, with its telemetry, its check for the current app and its call of
   * setCurrentApp. The interceptor still applies.
   */
  onClickAppItem?: AppAction;
  onClickPartnerApp?: (item: AppSwitcherItem, newTab: boolean) => void;
  /** Returns true if it handles the navigation itself. */
  navigationInterceptorWrapper?: (action: () => void) => unknown;
  openWindow?: (address: string) => void;
  navigate?: (path: string) => void;
}

/** These services don't need the current organisation. */
const withoutOrg = ['PORTAL_APP.ZENTHRA', 'PORTAL_APP.LEARN'];

/** The app switcher with the apps and partner apps of the session. */
export function PortalAppSwitcher({
  loginContext: [state, actions],
  appSwitcherOpen,
  onAppSwitcherToggle,
  onClickAppItem,
  onClickPartnerApp,
  navigationInterceptorWrapper,
  openWindow = openPage,
  navigate,
}: PortalAppSwitcherProps) {
  const { formatMessage, formatAnyMessage } = useFormatter();
  const { appConfig, appSwitcherConfig, currentOrg } = state;
  // An empty currentApp counts as unset too; the app is then found from the path of the page.
  const current = state.currentApp || getCurrentApp(appSwitcherConfig);
  const orgId = currentOrg.org.id;

  // The id is the untranslated name, so the comparison with the current app works in any language.
  // With organisation "2", the route of the Timer carries currentOrg=2, while the services in
  // withoutOrg keep their plain loginUrl.
  const appItem = (app: AppSwitcherApp): AppSwitcherItem => {
    const name = app.i18n ? formatAnyMessage({ id: app.i18n, defaultMessage: app.name }) : app.name;
    return {
      id: app.name,
      name,
      icon: <i className={app.icon} title={name} />,
      launchStyle: app.launchStyle,
      route:
        !orgId || withoutOrg.includes(app.i18n ?? '') ? app.loginUrl : withQuery(app.loginUrl, 'currentOrg', orgId),
    };
  };
  // Partner apps open in a new tab whatever launch style the entry was sent with.
  const partnerItem = ({ name, iconUrl, loginUrl }: AppSwitcherApp): AppSwitcherItem => ({
    id: name,
    name,
    icon: <img src={iconUrl} alt={name} width={24} height={24} />,
    launchStyle: LaunchStyle.NEW_TAB_ONLY,
    route: orgId ? withQuery(loginUrl, 'currentOrg', orgId) : loginUrl,
  });

  const openApp: AppAction = ({ id, name, route }, newTab) => {
    const app = id ?? name;
    // Nothing is opened or counted for the app already in use, not even in a new tab. The drawer
    // closes all the same, because it does that itself.
    if (app === current) return;
    portalTelemetry.switchApp({ from: current, to: app });
    // Returns before setCurrentApp, as this tab stays with its app.
    if (newTab) return openWindow(route);
    const path = getPathname(route);
    if (!navigate || (path !== '/' && isPortalOrigin())) goToPage(route);
    else navigate(path);
    actions.setCurrentApp(app);
  };
  const activate = (item: AppSwitcherItem, newTab: boolean) => {
    const action = () => (onClickAppItem ?? openApp)(item, newTab, currentOrg);
    // A truthy result means that the interceptor has taken over and may run the action later.
    // Otherwise, or without an interceptor, it runs at once.
    if (!navigationInterceptorWrapper?.(action)) action();
  };
  const openPartner = (item: AppSwitcherItem) => {
    portalTelemetry.clickPartnerApp(item.name);
    openWindow(item.route);
  };
  // Without partners the spread below adds no props, so the drawer omits the divider, the heading
  // and the second list. An empty array would still show the first two.
  const partners = appConfig.partnerApps.map(partnerItem);
  // An empty appSwitcherConfig is shown as an error, though not while loading, which the drawer
  // checks first.
  return (
    <TavloAppSwitcher
      loading={state.appSwitcherLoading}
      error={state.appSwitcherError || appSwitcherConfig.length === 0}
      open={appSwitcherOpen}
      setOpen={onAppSwitcherToggle}
      title={formatMessage({ id: 'appSwitcher.apps' })}
      current={current}
      items={appConfig.apps.map(appItem)}
      onClick={activate}
      {...(partners.length > 0 && {
        extraItems: partners,
        extraTitle: formatMessage({ id: 'appSwitcher.partnerApps' }),
        onExtraItemClick: onClickPartnerApp ?? openPartner,
      })}
    />
  );
}
