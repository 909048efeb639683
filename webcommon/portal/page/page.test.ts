// @vitest-environment jsdom
import { afterEach, expect, test, vi } from 'vitest';
import {
  getAppAddress,
  getAuthorizeUrl,
  getLoginUrl,
  getLogoutUrl,
  getPortalAddress,
  getRegisterUrl,
} from './addresses.ts';
import { getCookie, getCookieDomain, hasStatisticsConsent } from './cookies.ts';
import { redirectRouteStore } from './kept-flags.ts';
import { webPageAt } from './links.ts';
import { parseUrl } from './parse-url.ts';

const asked = vi.spyOn(document, 'cookie', 'get');
afterEach(() => {
  asked.mockReset();
  globalThis.CONFIG = undefined;
});

test.each([
  ['https://a.example?x=1#h', ['https://a.example', '/', '?x=1', '#h']],
  ['/a/b?x=1#h', ['', '/a/b', '?x=1', '#h']],
  ['http://a.example/b#h?x=1', ['http://a.example', '/b', '', '#h?x=1']],
])('the address %s is split into its parts', (address, parts) => {
  const { origin, pathname, search, hash } = parseUrl(address);
  expect([origin, pathname, search, hash]).toEqual(parts);
});

test('parameters can be left out of an address', () => {
  const url = parseUrl('https://a.example/b?a=1&b=2&c=3#h');
  expect(url.getHrefWithOmitSearchParams(['a'])).toBe('https://a.example/b?b=2&c=3#h');
  expect(url.omitSearchParams(['a', 'b'])).toBe('?c=3');
  expect(url.omitSearchParams(['c'])).toBe('');
});

test('a cookie is found by its whole name, also with a damaged value', () => {
  asked.mockReturnValue('ab=1; a=2; b=%; CookieConsent=necessary:true%2Cstatistics:false');
  expect(['a', 'b', 'c'].map(getCookie)).toEqual(['2', '%', '']);
  expect(hasStatisticsConsent()).toBe(false);
});

test('cookies, sign-in and sign-out use the origin from the configuration', () => {
  globalThis.CONFIG = {
    QUILVANE_OIDC_DOMAIN: 'https://id.example',
    WEB_CLIENT_ID: 'web',
    APP_ORIGIN: 'https://apps.maker.example',
  };
  expect(getCookieDomain()).toBe('maker.example');
  expect(getLoginUrl('expired=true')).toBe(
    'https://id.example/oidc/login?client_id=web&redirect_uri=https://apps.maker.example/&response_type=code&state=expired%3Dtrue',
  );
  expect(getLogoutUrl()).toBe('https://id.example/oidc/logout?client_id=web&logout_uri=https://apps.maker.example/');
});

test('after the sign-in, a visitor returns to the registered address of the app', () => {
  const CONFIG = { QUILVANE_OIDC_DOMAIN: 'https://id.example', PORTAL_DOMAIN: 'https://one.example' };
  globalThis.CONFIG = { ...CONFIG, REMOTE_URLS: { TIMER: 'https://timer.example/', ONE: 'https://one.example/home' } };
  expect(getAuthorizeUrl('Timer')).toContain('&redirect_uri=https://timer.example/&');
  expect(getRegisterUrl('Timer')).toContain('&redirect_uri=https://timer.example/&');
  expect(getPortalAddress()).toBe('https://one.example/home');
  globalThis.CONFIG = CONFIG;
  expect([getAppAddress('Timer'), getPortalAddress()]).toEqual([`${location.origin}/`, 'https://one.example/']);
});

test.each([
  ['/timer?currentOrg=7&a=1', '/timer?a=1'],
  ['/timer?currentOrg=7', '/timer'],
])('a sign-in that starts at %s returns to %s', (address, route) => {
  history.replaceState(null, '', address);
  redirectRouteStore.save();
  expect(redirectRouteStore.get()).toBe(route);
});

test.each([
  ['https://a.example/b?c=1', 'https://a.example/b?c=1'],
  ['/timer', 'http://localhost:3000/timer'],
  ['javascript:alert(1)', undefined],
  ['mailto:a@b.example', undefined],
  ['https://', undefined],
])('the link %s opens %s', (address, opened) => expect(webPageAt(address)).toBe(opened));
