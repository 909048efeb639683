/** Milliseconds: for the browser's own estimate, and for the answer to a small request. */
const SLOW_NETWORK_THRESHOLD = 500;

/** A small file that any network should bring at once. */
const PROBE_ADDRESS = 'https://www.quilvane.example/favicon.ico';

interface NetworkInformation {
  rtt?: number;
}

export async function checkSlowNetwork(): Promise<boolean> {
  const estimate = checkSlowNetworkByNavigator();
  if (estimate === undefined) return checkSlowNetworkByFetch();
  console.log('[network-check] Navigator connection check completed');
  return estimate;
}

/** Nothing where the browser has no estimate. One of 0 is a very fast network: the browser rounds. */
export function checkSlowNetworkByNavigator(): boolean | undefined {
  const { rtt } = (navigator as Navigator & { connection?: NetworkInformation }).connection ?? {};
  return rtt === undefined ? undefined : rtt > SLOW_NETWORK_THRESHOLD;
}

/** What fails or takes too long counts as slow: whether there is a network at all, the main process knows better. */
export async function checkSlowNetworkByFetch(): Promise<boolean> {
  const start = Date.now();
  try {
    const { ok } = await fetch(`${PROBE_ADDRESS}?t=${start}`, {
      headers: { 'Cache-Control': 'no-cache, no-store, must-revalidate', Pragma: 'no-cache', Expires: '0' },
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
