import { HostKind } from './host.ts';

/** In the user agent of the whiteboard app's web view, on every system. */
const WHITEBOARD_AGENT = 'RoverirureVezUdedUdari';
const DESKTOP_AGENT = 'QuilvaneTessaro';

/** What tells the hosts apart. */
export interface Surroundings {
  userAgent: string;
  /** Another page frames this one. */
  isFramed: boolean;
}

/** The host that shows the page. It never changes while the page lives. */
export function runningHost({ userAgent, isFramed }: Surroundings = surroundings()): HostKind {
  const isDesktop = userAgent.includes(DESKTOP_AGENT);
  if (userAgent.includes(WHITEBOARD_AGENT) || (isFramed && !isDesktop)) return HostKind.ZT;
  if (userAgent.includes('Android') && userAgent.includes('wv)')) return HostKind.PANEL;
  return isDesktop ? HostKind.QTS : HostKind.WEB;
}

function surroundings(): Surroundings {
  return { userAgent: navigator.userAgent, isFramed: window.parent !== window };
}

/** How the usage statistics tell the ways apart in which the whiteboard app shows the page. */
export function whiteboardSource(
  { userAgent, isFramed }: Surroundings = surroundings(),
): 'ZT' | 'ZT-IOS' | 'ZT-ANDROID' {
  if (isFramed) return 'ZT';
  return userAgent.includes(`${WHITEBOARD_AGENT}-Android`) ? 'ZT-ANDROID' : 'ZT-IOS';
}
