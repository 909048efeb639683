const LONGEST = 40;

/** Event names reserved by Google Analytics. */
const reservedEvents: ReadonlySet<string> = new Set([
  'ad_activeview',
  'ad_click',
  'ad_exposure',
  'ad_query',
  'ad_reward',
  'adunit_exposure',
  'app_clear_data',
  'app_install',
  'app_update',
  'app_remove',
  'error',
  'first_open',
  'first_visit',
  'in_app_purchase',
  'notification_dismiss',
  'notification_foreground',
  'notification_open',
  'notification_receive',
  'os_update',
  'screen_view',
  'session_start',
  'user_engagement',
]);

const reservedPrefixes = ['google_', 'ga_', 'firebase_'];

/** Converts an event name: "Sign in Launched" becomes "sign_in_launched". */
export function toEventName(name: string): string {
  const normal = normalize(name, 'e_');
  return reservedEvents.has(normal) ? `app_${normal}`.slice(0, LONGEST) : normal;
}

/** Converts the name of an event's parameter or of a user property. */
export function toParamName(name: string): string {
  const normal = normalize(name, 'p_');
  return reservedPrefixes.some((prefix) => normal.startsWith(prefix)) ? `p_${normal}`.slice(0, LONGEST) : normal;
}

function normalize(name: string, prefix: string): string {
  const words = name
    .toLowerCase()
    .replace(/[^a-z0-9]+/g, '_')
    .replace(/^_|_$/g, '');
  return (/^[a-z]/.test(words) ? words : prefix + words).slice(0, LONGEST);
}
