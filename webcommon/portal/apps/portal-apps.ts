/*
 * Finds the app that a path belongs to, and what is known about that app. getCurrentApp compares
 * the path with the start of each address, in the given list or, if that is empty, in the built-in
 * table. The path comes from the page's location or, for the return after a sign-in, from
 * redirectRouteStore. Nothing is stored here.
 */
import { isPublicOrPrivatePage } from '../page/addresses.ts';
import { redirectRouteStore } from '../page/kept-flags.ts';
import { AppName } from './app-name.ts';
import type { AppSwitcherApp } from './app-switcher-app.ts';

interface PortalApp {
  readonly id: AppName;
  readonly name: string;
  readonly url: string;
  readonly mustAuth: boolean;
  readonly close?: boolean;
}

export const PANEL_MANAGEMENT_ROUTE = '/panel-management';
export const USER_MANAGEMENT_ROUTE = '/user-management';
export const RESOURCE_LIBRARY_ROUTE = '/resource-library';

/**
 * The order matters, because a search by path takes the last match: /resource-library gives Org
 * Support, not Resource Library. A search by id, as in requiresAuth, still reaches both.
 */
export const PORTAL_APP_TABLE: readonly PortalApp[] = [
  { id: AppName.ADMIN_TOOLS, name: 'Admin Tools', url: '/admin-tools', mustAuth: true },
  { id: AppName.PANEL_MANAGEMENT, name: 'Panel Management', url: PANEL_MANAGEMENT_ROUTE, mustAuth: true },
  { id: AppName.USER_MANAGEMENT, name: 'User Management', url: USER_MANAGEMENT_ROUTE, mustAuth: true },
  { id: AppName.RESOURCE_LIBRARY, name: 'Resource Library', url: RESOURCE_LIBRARY_ROUTE, mustAuth: false, close: true },
  { id: AppName.ORG_SUPPORT, name: 'Org Support', url: RESOURCE_LIBRARY_ROUTE, mustAuth: false, close: true },
  { id: AppName.TIMER, name: 'Timer', url: '/timer', mustAuth: false },
  { id: AppName.SPINNER, name: 'Spinner', url: '/spinner', mustAuth: false },
  { id: AppName.ANNOTATE, name: 'Annotate', url: '/annotate', mustAuth: false },
];

/** The app that a path belongs to: an `AppName`, or the name of an entry in the app switcher. The last match wins. */
export function getCurrentApp(apps: readonly AppSwitcherApp[] = [], path = location.pathname): string {
  // Comes before the search, so even an entry with the address "/" can't claim these paths.
  if (path === '/' || isPublicOrPrivatePage(path)) return AppName.COMMON;
  // Deeper paths match too, as /spinner/deeper does for /spinner. A loginUrl with a scheme and
  // host never matches, since a path starts with a slash.
  const found =
    apps.length > 0
      ? apps.findLast(({ loginUrl }) => path.startsWith(loginUrl))?.name
      : PORTAL_APP_TABLE.findLast(({ url }) => path.startsWith(url))?.id;
  return found ?? AppName.COMMON;
}

export function getLocationApp(apps?: readonly AppSwitcherApp[]): string {
  return getCurrentApp(apps);
}

/** The app to return to after a sign-in. */
export function getRedirectApp(apps?: readonly AppSwitcherApp[]): string {
  // Without a kept route the answer is "common", not the app of the present page.
  const route = redirectRouteStore.get();
  return route ? getCurrentApp(apps, route) : AppName.COMMON;
}

export function requiresAuth(appId?: string): boolean {
  return PORTAL_APP_TABLE.find(({ id }) => id === appId)?.mustAuth ?? false;
}

/**
 * An entry without the flag counts as the portal's own, so an entry is in exactly one of this list
 * and that of getPartnerApps.
 */
export function getOwnApps(apps: readonly AppSwitcherApp[] = []): AppSwitcherApp[] {
  return apps.filter(({ isPartnerApp }) => isPartnerApp !== true);
}

export function getPartnerApps(apps: readonly AppSwitcherApp[] = []): AppSwitcherApp[] {
  return apps.filter(({ isPartnerApp }) => isPartnerApp === true);
}
