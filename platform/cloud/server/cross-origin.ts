import type { Places } from '../places.ts';
import type { Answer } from './answers.ts';
import type { Call } from './call.ts';

/** What a page of another origin may read and send. */
export function crossOriginHeaders(call: Call, places: Places): Record<string, string> {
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
  const isOpen = call.service === 'api' || call.url.pathname === '/oidc/masquerade';
  if (!isOpen || !mayAsk(origin, places)) return { Vary: 'Origin' };
  return { 'Access-Control-Allow-Origin': origin, 'Access-Control-Allow-Credentials': 'true', Vary: 'Origin' };
}

/** Answers the question that a browser asks before another origin's request. */
export function preflight(call: Call, places: Places): Answer {
  if (!crossOriginHeaders(call, places)['Access-Control-Allow-Origin']) return { status: 403 };
  return {
    status: 204,
    headers: {
      'Access-Control-Allow-Methods': 'GET, POST, DELETE',
      // "context-type" is no slip here: the Spinner and the Timer send it.
      'Access-Control-Allow-Headers': 'accept, authorization, content-type, context-type, x-api-key, x-device-id',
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
