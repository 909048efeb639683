/*
 * Builds the list of apps that the web portal offers: the maker's own from a table, followed by
 * two written out in place. The own apps open under the regional address of the caller's stage,
 * the other two under central addresses, which don't depend on the stage.
 */
import type { Stage } from '../service-addresses.ts';
import type { Services } from '../services.ts';

/**
 * Checked for the entries of `own`. Those written out in `portalApps` have plain strings, so keep
 * them to these three values by hand.
 */
type LaunchStyle = 'SAME_TAB_ONLY' | 'NEW_TAB_ONLY' | 'SAME_TAB_WITH_NEW_TAB_OPTIONAL';

/** The maker's apps in the web portal. Its pages identify themselves by these names. */
const own: readonly (readonly [name: string, i18n: string, icon: string, path: string, LaunchStyle])[] = [
  ['common', 'PORTAL_APP.MY_QUILVANE', 'icon-home', '/', 'SAME_TAB_ONLY'],
  ['Spinner', 'PORTAL_APP.SPINNER', 'icon-reload', '/spinner', 'SAME_TAB_WITH_NEW_TAB_OPTIONAL'],
  ['Timer', 'PORTAL_APP.TIMER', 'icon-timer-presets', '/timer', 'SAME_TAB_WITH_NEW_TAB_OPTIONAL'],
  ['Admin Tools', 'PORTAL_APP.ADMIN_TOOLS', 'icon-settings', '/admin-tools', 'SAME_TAB_ONLY'],
];

export function portalApps(stage: Stage, { places }: Services) {
  // The paths in `own` are appended as they are and bring their own leading slash.
  const one = places.regional('one', stage);
  const partners = `${places.central('www')}/partners`;
  return [
    ...own.map(([name, i18n, icon, path, launchStyle]) => ({
      name,
      i18n,
      icon,
      iconUrl: '',
      loginUrl: `${one}${path}`,
      launchStyle,
      isPartnerApp: false,
    })),
    {
      name: 'Learn',
      i18n: 'PORTAL_APP.LEARN',
      icon: 'icon-academy',
      iconUrl: '',
      loginUrl: `${places.central('learn')}/`,
      launchStyle: 'NEW_TAB_ONLY',
      isPartnerApp: false,
    },
    {
      name: 'Corvela',
      i18n: '',
      icon: '',
      iconUrl: `${places.central('www')}/partner.svg`,
      loginUrl: `${partners}/corvela?from=quilvane`,
      launchStyle: 'NEW_TAB_ONLY',
      isPartnerApp: true,
    },
  ];
}
