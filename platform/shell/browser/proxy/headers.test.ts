/*
 * Tests how requests and responses are rewritten between the browser, which sees local names, and
 * the real server, which sees real ones. The tables cover how two addresses relate, the content
 * security policy and the allowed origin. The last two tests cover the resource policy, which
 * depends on that relation, and the complete set of request headers. The functions take their
 * whole context as arguments, so no server or browser is needed.
 */
import { expect, test } from 'vitest';
import { translatePolicy } from './content-security-policy.ts';
import { allowedOrigin, requestHeaders, resourcePolicy } from './headers.ts';
import { relationOf } from './site.ts';

test.each([
  [undefined, 'https://a.example/', 'none'],
  ['https://a.example/x', 'https://a.example/y', 'same-origin'],
  ['https://a.example.com/', 'https://b.example.com/', 'same-site'],
  ['http://a.example.com/', 'https://b.example.com/', 'cross-site'],
  ['https://a.co.uk/', 'https://b.co.uk/', 'cross-site'],
  ['http://127.0.0.1:1/', 'http://127.0.0.1:2/', 'same-site'],
  ['http://127.0.0.1/', 'http://127.0.1.1/', 'cross-site'],
  ['file:///pages/index.html', 'https://a.example/', 'cross-site'],
] as const)('a request from %s to %s is %s', (from, to, relation) => expect(relationOf(from, to)).toBe(relation));

const hosts = { real: 'https://a.example', own: 'http://a:1', all: '*.t:1', path: '/.t/', nonce: 'N' };
const added = 'http://*.t:1/.t/ ws://*.t:1/.t/';
const connect = `http://a:1/.t/ ws://a:1/.t/`;

// A list that is just 'none' stays closed for images, but scripts and connections get the proxy's
// own nonce and addresses. With `default-src 'none'` this takes new directives, as they would
// otherwise fall back to it. A comma separates two policies, which are translated independently:
// in the last row the second one gains nothing.
test.each([
  ['img-src https://cdn.example', `img-src https://cdn.example ${added}`],
  ["img-src 'none'; frame-ancestors 'none'; upgrade-insecure-requests", "img-src 'none'"],
  ["script-src 'self' 'unsafe-inline'", `script-src 'self' 'unsafe-inline' https://a.example ${added} http://a:1/.t/`],
  ["script-src 'nonce-x' 'strict-dynamic'", `script-src 'nonce-x' 'strict-dynamic' ${added} 'nonce-N'`],
  ["default-src 'none'", `default-src 'none'; script-src 'nonce-N'; connect-src ${connect}`],
  ["connect-src 'none', img-src 'none'", `connect-src ${connect}, img-src 'none'`],
])('the proxy translates the policy %s', (policy, expected) => expect(translatePolicy(policy, hosts)).toBe(expected));

// The fourth column tells whether cookies were sent. If so, `*` is refused even with credentials
// allowed, and a named origin needs the value 'true'.
test.each([
  ['any origin', '*', undefined, false, '*'],
  ['any origin, after a request with cookies', '*', 'true', true, undefined],
  ['the page', 'https://a.example', undefined, false, 'http://a:1'],
  ['the page, but not with cookies', 'https://a.example', undefined, true, undefined],
  ['the page with cookies', 'https://a.example', 'true', true, 'http://a:1'],
  ['another origin', 'https://b.example', 'true', false, undefined],
  ['no origin', undefined, undefined, false, undefined],
])('the allowed origin of a response for %s', (_, origin, credentials, cookies, expected) => {
  const headers = { 'access-control-allow-origin': origin, 'access-control-allow-credentials': credentials };
  expect(allowedOrigin(headers, { realOrigin: 'https://a.example', localOrigin: 'http://a:1', cookies })).toBe(
    expected,
  );
});

test('a resource restricted to its own site stays closed to other sites behind the proxy', () => {
  // The stricter answer makes the browser block the response, since it would let `same-site` pass
  // between two local hosts.
  expect(resourcePolicy({ 'cross-origin-resource-policy': 'same-site' }, 'cross-site')).toBe('same-origin');
  expect(resourcePolicy({ 'cross-origin-resource-policy': 'same-site' }, 'same-site')).toBe('same-site');
  expect(resourcePolicy({}, 'cross-site')).toBe('same-site');
});

test("the real server gets real names and the page's own headers, but no headers of the suite", () => {
  // Names and values alternate in one flat list, as in Node's `rawHeaders`, so an entry must be
  // added as a pair.
  const raw = [
    'Host',
    'a:1',
    'X-Api-Key',
    'k',
    'cookie',
    '__Host-tessaro=s',
    'Origin',
    'http://a:1',
    'Accept-Language',
    'en-US',
    'If-None-Match',
    'x',
  ];
  // The given languages replace the browser's `en-US`, and `isPage` drops `If-None-Match` and sets
  // the accepted encodings.
  const by = {
    userAgent: 'U',
    languages: ['de', 'en'],
    cookie: 'id=1',
    origin: 'https://a.example',
    referrer: undefined,
    relation: 'same-origin',
    destination: 'document',
    isPage: true,
  } as const;
  // The whole object is compared, so a suite cookie or local origin that slipped through would
  // fail here. `Referer` is absent because the referrer is undefined.
  expect(requestHeaders(raw, by)).toEqual({
    'X-Api-Key': 'k',
    'User-Agent': 'U',
    'Accept-Language': 'de, en',
    Cookie: 'id=1',
    Origin: 'https://a.example',
    'Accept-Encoding': 'gzip, br',
    'Sec-Fetch-Site': 'same-origin',
    'Sec-Fetch-Dest': 'document',
  });
});
