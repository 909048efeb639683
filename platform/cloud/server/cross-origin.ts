import type { ServiceAddresses } from '../service-addresses.ts';
import type { Answer } from './answers.ts';
import type { Call } from './call.ts';

/** What the decision about a cross-origin request depends on. */
type Asked = Pick<Call, 'service' | 'webView' | 'url' | 'headers'>;

/** Returns the headers that tell what a page of another origin may read and send. */
export function crossOriginHeaders(call: Asked, places: ServiceAddresses): Record<string, string> {
  const { origin } = call.headers;
  if (origin === undefined || origin === call.url.origin) return {};
  // The panel's page loads the files of its apps from here.
  const isOfPanel = call.webView === 'panel' && call.url.pathname.startsWith('/assets/');
  const isPublic =
    ['config', 'visitors'].includes(call.service) ||
    isOfPanel ||
    /\/(jwks\.json|favicon\.ico)$/.test(call.url.pathname);
  if (isPublic) return { 'Access-Control-Allow-Origin': '*' };
  // Pages with forms aren't readable: other sites must not get the proof in them.
  const isOpen = ['api', 'storage'].includes(call.service) || call.url.pathname === '/oidc/masquerade';
  if (!isOpen || !mayAsk(origin, places)) return { Vary: 'Origin' };
  // Requests to the storage are signed, and have no cookies.
  if (call.service === 'storage') {
    return { 'Access-Control-Allow-Origin': origin, 'Access-Control-Expose-Headers': 'ETag', Vary: 'Origin' };
  }
  return { 'Access-Control-Allow-Origin': origin, 'Access-Control-Allow-Credentials': 'true', Vary: 'Origin' };
}

/** "context-type" isn't a typo: the Spinner and the Timer send this header. */
const defaultHeaders = 'accept, authorization, content-type, context-type, x-api-key, x-device-id';
const storageHeaders = 'authorization, content-type, x-amz-content-sha256, x-amz-date, x-amz-security-token';

/** Handles a preflight request, which a browser sends before a cross-origin one. */
export function preflight(call: Asked, places: ServiceAddresses): Answer {
  if (!crossOriginHeaders(call, places)['Access-Control-Allow-Origin']) return { status: 403 };
  return {
    status: 204,
    headers: {
      'Access-Control-Allow-Methods': call.service === 'storage' ? 'GET, PUT' : 'GET, POST, DELETE',
      'Access-Control-Allow-Headers': call.service === 'storage' ? storageHeaders : defaultHeaders,
      'Access-Control-Max-Age': '600',
    },
  };
}

/**
 * Whether an origin belongs to the maker's pages: those of the cloud, and those of the suite, which may be files and
 * then have the origin "null".
 */
function mayAsk(origin: string, places: ServiceAddresses): boolean {
  return (
    origin === 'null' || places.has(origin) || /^https?:\/\/([a-z0-9-]+\.)*tessaro\.localhost(:\d+)?$/.test(origin)
  );
}
