import { getArgument, WindowArgument } from '#common';
import { bridged } from '../bridged-window.ts';

/** Milliseconds: for the browser's own estimate, and for the answer to a small request. */
const SLOW_NETWORK_THRESHOLD = 500;

interface NetworkInformation {
  rtt?: number;
}

export async function checkSlowNetwork(): Promise<boolean> {
  const estimate = checkSlowNetworkByNavigator();
  if (estimate === undefined) return checkSlowNetworkByFetch();
  console.log('[network-check] Navigator connection check completed');
  return estimate;
}

/** Nothing where the browser has no estimate, which some express as 0. */
export function checkSlowNetworkByNavigator(): boolean | undefined {
  const { rtt } = (navigator as Navigator & { connection?: NetworkInformation }).connection ?? {};
  return rtt ? rtt > SLOW_NETWORK_THRESHOLD : undefined;
}

/**
 * Fetches a small file that any network should bring at once. What fails or takes too long counts as slow: whether there
 * is a network at all, the main process knows better. A deployment that names no site for this has no notice.
 */
export async function checkSlowNetworkByFetch(): Promise<boolean> {
  const site = getArgument(bridged, WindowArgument.PROBE_SITE);
  if (!site) return false;
  const start = Date.now();
  try {
    // Headers of our own against caches would need the site's leave.
    const { ok } = await fetch(`${site}/favicon.ico?t=${start}`, {
      cache: 'no-store',
      signal: AbortSignal.timeout(SLOW_NETWORK_THRESHOLD),
    });
    const elapsed = Date.now() - start;
    console.log(`[network-check] Response time: ${elapsed}ms`);
    return !ok || elapsed > SLOW_NETWORK_THRESHOLD;
  } catch (error) {
    console.log('[network-check] Error checking network speed:', error);
    return true;
  }
}
