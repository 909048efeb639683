import { HostKind } from './host.ts';

/** In the user agent of the whiteboard app's web view on all systems. */
const WHITEBOARD_AGENT = 'RoverirureVezUdedUdari';
const DESKTOP_AGENT = 'QuilvaneTessaro';

/** What distinguishes the hosts. */
export interface PageEnvironment {
  userAgent: string;
  /** Whether the page is in a frame. */
  isFramed: boolean;
}

/** The host of this page. It doesn't change while the page is open. */
export function runningHost({ userAgent, isFramed }: PageEnvironment = surroundings()): HostKind {
  const isDesktop = userAgent.includes(DESKTOP_AGENT);
  if (userAgent.includes(WHITEBOARD_AGENT) || (isFramed && !isDesktop)) return HostKind.ZT;
  if (userAgent.includes('Android') && userAgent.includes('wv)')) return HostKind.PANEL;
  return isDesktop ? HostKind.QTS : HostKind.WEB;
}

function surroundings(): PageEnvironment {
  return { userAgent: navigator.userAgent, isFramed: window.parent !== window };
}

/** The host's name in the usage statistics, which distinguish how the whiteboard app shows the page. */
export function whiteboardSource(): 'ZT' | 'ZT-IOS' | 'ZT-ANDROID' {
  const { userAgent, isFramed } = surroundings();
  if (isFramed) return 'ZT';
  return userAgent.includes(`${WHITEBOARD_AGENT}-Android`) ? 'ZT-ANDROID' : 'ZT-IOS';
}
