/*
 * Sends the portal frame's usage events to one shared tracker, which can be replaced while the
 * page runs. The event methods look the tracker up at each call, so events sent before
 * `initMixpanel` reach `noTracker`, which only logs a warning. `initMixpanel` starts a service,
 * puts it in place and then calls the identify handler that was left on the previous tracker.
 * `identifyTelemetryUser` tells whichever tracker is in place at that moment who the teacher is.
 */
import { AppName } from '../apps/app-name.ts';
import type { OrgPermission } from '../apps/org-permission.ts';
import { isPublicOnlyUser } from '../apps/organisations.ts';
import { getCurrentApp } from '../apps/portal-apps.ts';
import { getConfigValue } from '../page/addresses.ts';
import type { UserProfile } from '../session/user-profile.ts';
import { noTracker, type TrackerService } from './tracker.ts';

/** App name for portal pages outside any app. */
const PORTAL_NAME = 'Quilvane Web';

type Properties = Readonly<Record<string, unknown>>;

/** Events of the portal's frame in the usage statistics, one method for each. */
class PortalTelemetry {
  /**
   * `initMixpanel` replaces this object, so a reference kept from before would still lead to the
   * old tracker.
   */
  telemetry: TrackerService = noTracker;

  readonly mixpanelTrackHelper = (eventName: string, properties: Properties = {}): void =>
    this.telemetry.track(eventName, properties);

  navBar = (page: string) => this.#track('Vertical Navigation', { 'Page Name': page });
  /**
   * The table's name becomes part of the event's name: "Class" gives "Refresh Class Table".
   * Renaming a table therefore starts a new event in the statistics.
   */
  refreshTable = (table: string) => this.#track(`Refresh ${table} Table`);
  sortTable = (table: string, column: string, direction: string) =>
    this.#track(`Sort ${table} Table`, { Column: column, Direction: direction });
  filterTable = (table: string, filter: string) => this.#track(`Filter ${table} Table`, { Filter: filter });
  hideColumn = (table: string, column: string) => this.#track(`Hide ${table} Table Column`, { Column: column });
  showColumn = (table: string, column: string) => this.#track(`Show ${table} Table Column`, { Column: column });
  searchTable = (table: string, text: string) => this.#track(`Search ${table} Table`, { Searchstring: text });
  changePageSize = (table: string, size: number) =>
    this.#track(`Change ${table} Table Page Size`, { 'Page Size': size });
  changePageNo = (table: string, number: number) =>
    this.#track(`Change ${table} Table Pagination`, { 'Page Number': number });
  loadMoreData = (what: string, size: number) => this.#track(`Load More ${what}`, { 'Page Size': size });
  viewEula = (accessPoint = 'footer') => this.#track('View EULA', { 'Access Point': accessPoint });
  getQuilvaneApp = (page: string, store: string) =>
    this.#track('Get Quilvane App', { 'Page Name': page, 'App Store': store });
  clickPartnerApp = (name: string) => this.#track('Click to Partner App', { 'Partner App': name });
  signOut = () => this.#track('Click to Sign Out');
  signIn = () => this.#track('Click to Sign In');
  viewOrgDetails = () => this.#track('View Org Details');

  /**
   * The event goes out first, while the tracker still has the name of the app being left.
   */
  switchApp = ({ from, to }: { from: string; to: string }) => {
    this.#track('App Switch', { From: from, To: to });
    this.telemetry.updateAppName?.(to);
  };

  /**
   * The event is sent before the property changes, so it doesn't carry the new organisation as its
   * "Organization". Later events do.
   */
  switchOrgView = ({ from, to }: { from: string; to: string }) => {
    this.#track('Switch Org View', { From: from, To: to });
    this.telemetry.removeSuperProperty?.('Organization');
    this.telemetry.addSuperProperty?.('Organization', to);
  };

  goToHomepage = () => this.#leaveForPortal('Click to Home Page');
  goToAccounts = () => this.#leaveForPortal('Click to Account Page');
  setUpAnotherOrg = () => this.#leaveForPortal('Click Setup Another Org');

  #leaveForPortal(eventName: string): void {
    this.#track(eventName);
    this.telemetry.updateAppName?.(PORTAL_NAME);
  }

  #track(eventName: string, properties: Properties = {}): void {
    this.telemetry.track(eventName, properties);
  }
}

export const portalTelemetry = new PortalTelemetry();

/** Sets the tracker and starts it. */
export function initMixpanel(service: TrackerService, token = getConfigValue('MIXPANEL_TOKEN') || ''): void {
  const app = getCurrentApp();
  service.initialize({
    token,
    appName: app === AppName.COMMON ? PORTAL_NAME : app,
    debug: location.hostname === 'localhost',
  });
  // Must be read before the next assignment, since afterwards `telemetry` is the new service and
  // the handler left on the old one would be lost. It is called last, so that a handler that looks
  // up the current tracker finds the started one. It runs without a `this`.
  const { mixpanelIdentify } = portalTelemetry.telemetry;
  portalTelemetry.telemetry = service;
  mixpanelIdentify?.();
}

export function identifyTelemetryUser(
  permissions: readonly OrgPermission[] | undefined,
  profile: Pick<UserProfile, 'id' | 'jobTitle'> | undefined,
  currentOrg?: OrgPermission,
): void {
  // Does nothing until both have been loaded. An empty list of permissions passes.
  if (!permissions || !profile) return;
  // Because of `||`, an empty name of the current organisation also falls back to the first
  // permission's. Without any permission the result is an empty string.
  const organization = isPublicOnlyUser(permissions)
    ? 'Public'
    : currentOrg?.org.name || (permissions[0]?.org.name ?? '');
  const { telemetry } = portalTelemetry;
  telemetry.identifyUser?.({ userId: profile.id, organization });
  telemetry.addSuperProperty?.('User Job Title', profile.jobTitle);
}
