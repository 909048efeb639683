import { expect, test } from 'vitest';
import { addTicket, proxiedOrigin, proxyHost, takeTicket } from './addresses.ts';

test.each([
  ['https://www.example.com/a', '', 'www.example.com.https.web.tessaro.localhost'],
  ['http://127.0.0.1:4000/', '', '127.0.0.1.http-4000.web.tessaro.localhost'],
  ['https://a-b.example:8443/', 'board-1f', 'a-b.example.https-8443.web-board-1f.tessaro.localhost'],
  ['http://[::1]:80/', '', 'x--1.six.http.web.tessaro.localhost'],
  ['http://web.tessaro.localhost/', '', 'web.tessaro.localhost.http.web.tessaro.localhost'],
])('the proxy name of %s in the store "%s" is %s', (address, store, name) => {
  const url = new URL(address);
  expect(proxyHost(url, store)).toBe(name);
  expect(proxiedOrigin(name)).toEqual({ origin: url.origin, store });
  expect(new URL(`http://${name}/`).hostname).toBe(name);
});

test("the suite's own names and addresses without a host have no proxy name", () => {
  for (const name of [
    'tessaro.localhost',
    'pages.tessaro.localhost',
    'web.tessaro.localhost',
    'a.https.web.evil.example',
  ])
    expect(proxiedOrigin(name)).toBeUndefined();
  expect(proxyHost(new URL('mailto:a@b.example'), '')).toBeUndefined();
});

test.each(['http://a/', 'http://a/?x=a%20b+c', 'http://a/?x#/route?y', 'http://a/#x'])(
  'adding and removing a ticket leaves %s unchanged',
  (address) => {
    const sent = addTicket(address, 'Ab-1_');
    expect(new URL(sent).searchParams.get('tessaro-ticket')).toBe('Ab-1_');
    expect(new URL(sent).hash).toBe(new URL(address).hash);
    expect(takeTicket(sent)).toEqual({ address, ticket: 'Ab-1_' });
    expect(takeTicket(address)).toEqual({ address, ticket: undefined });
  },
);
