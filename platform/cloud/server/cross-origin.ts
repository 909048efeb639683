import type { Places } from '../places.ts';
import type { Answer } from './answers.ts';
import type { Call } from './call.ts';

/** What tells whether a page may ask. */
type Asked = Pick<Call, 'service' | 'webView' | 'url' | 'headers'>;

/** What a page of another origin may read and send. */
export function crossOriginHeaders(call: Asked, places: Places): Record<string, string> {
  const { origin } = call.headers;
  if (origin === undefined || origin === call.url.origin) return {};
  // The panel plays and hands out the files of its apps.
  const isOfPanel = call.webView === 'panel' && call.url.pathname.startsWith('/assets/');
  const isPublic =
    ['config', 'visitors'].includes(call.service) ||
    isOfPanel ||
    /\/(jwks\.json|favicon\.ico)$/.test(call.url.pathname);
  if (isPublic) return { 'Access-Control-Allow-Origin': '*' };
  // Pages with forms stay closed: their proof must not be read from elsewhere.
  const isOpen = ['api', 'storage'].includes(call.service) || call.url.pathname === '/oidc/masquerade';
  if (!isOpen || !mayAsk(origin, places)) return { Vary: 'Origin' };
  // Requests to the store are signed, and bring no cookies.
  if (call.service === 'storage') {
    return { 'Access-Control-Allow-Origin': origin, 'Access-Control-Expose-Headers': 'ETag', Vary: 'Origin' };
  }
  return { 'Access-Control-Allow-Origin': origin, 'Access-Control-Allow-Credentials': 'true', Vary: 'Origin' };
}

/** "context-type" is no slip here: the Spinner and the Timer send it. */
const usualHeaders = 'accept, authorization, content-type, context-type, x-api-key, x-device-id';
const storageHeaders = 'authorization, content-type, x-amz-content-sha256, x-amz-date, x-amz-security-token';

/** Answers the question that a browser asks before another origin's request. */
export function preflight(call: Asked, places: Places): Answer {
  if (!crossOriginHeaders(call, places)['Access-Control-Allow-Origin']) return { status: 403 };
  return {
    status: 204,
    headers: {
      'Access-Control-Allow-Methods': call.service === 'storage' ? 'GET, PUT' : 'GET, POST, DELETE',
      'Access-Control-Allow-Headers': call.service === 'storage' ? storageHeaders : usualHeaders,
      'Access-Control-Max-Age': '600',
    },
  };
}

/** The maker's own pages: those of the cloud, and those of the suite, which may be files and then have the origin "null". */
function mayAsk(origin: string, places: Places): boolean {
  return (
    origin === 'null' || places.has(origin) || /^https?:\/\/([a-z0-9-]+\.)*tessaro\.localhost(:\d+)?$/.test(origin)
  );
}
