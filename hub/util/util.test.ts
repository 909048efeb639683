/*
 * Checks the utilities through their index, mostly with tables of inputs and expected results. Two
 * pieces of state matter: the global location, which some tests replace and which is restored
 * after each one, and the counter behind the local ids, which runs on for the whole file. Tests
 * that stub no location run as in a process without a page.
 */
import { afterEach, expect, test, vi } from 'vitest';
import * as util from './index.ts';

afterEach(() => vi.unstubAllGlobals());

test('generated ids have the expected format', () => {
  expect(util.generateUniversalUniqueId()).toMatch(/^[0-9a-f]{8}-[0-9a-f]{4}-6[0-9a-f]{3}-[0-9a-f]{4}-[0-9a-f]{12}$/);
  // Both prefixes share one counter, hence 1 and then 2. An earlier call in this file would shift
  // these numbers.
  expect([util.generateLocalUniqueId(), util.generateLocalUniqueId('x')]).toEqual(['id-1', 'x-2']);
  expect(util.generateRandomId('presenter', 8)).toMatch(/^presenter-[0-9a-f]{16}$/);
  // 40 bytes need 80 digits, but one UUID gives 32, so three are joined and cut.
  expect(util.generateRandomId('long', 40)).toMatch(/^long-[0-9a-f]{80}$/);
});

test.each([
  ['not an address', '*'],
  ['file:///home/a/page.html', 'file://'],
  ['https://a.example:8443/b?c', 'https://a.example:8443'],
  ['chrome-extension://abcdef/page.html', 'chrome-extension://abcdef'],
  ['data:text/html,a', 'file://'],
])('the domain of %s is %s', (address, domain) => expect(util.getUrlDomain(address)).toBe(domain));

test('the local domain is that of the page, "file://" for a file, and localhost without a page', () => {
  expect([util.localDomain(), util.localURL()]).toEqual(['http://localhost', 'http://localhost']);
  // Browsers report the origin of a file page as the string "null", so the domain has to come from
  // the href.
  vi.stubGlobal('location', { origin: 'null', href: 'file:///suite/index.html' });
  expect(util.localDomain()).toBe('file://');
  expect(util.addUrlSearchParam('/a?b=1#c', 'd', '2')).toBe('/a?b=1&d=2#c');
  vi.stubGlobal('location', { origin: 'https://a.example', href: 'https://a.example/b' });
  expect(util.localDomain()).toBe('https://a.example');
  expect(util.deriveWidgetDomain({ entry: 'dice' })).toBe('https://a.example');
});

test('changing a query parameter keeps the rest of the URL, and a relative URL stays relative', () => {
  expect(util.addUrlSearchParam('https://a.example/b?c=1', 'c', '2')).toBe('https://a.example/b?c=2');
  expect(util.addUrlSearchParams('/a', { b: 1, c: undefined, d: false })).toBe('/a?b=1&d=false');
  expect(util.removeUrlSearchParam('//a.example/b?c=1', 'c')).toBe('http://a.example/b');
  expect([util.getQueryParam('/a?b=1', 'b'), util.getQueryParam('/a?b=1', 'c')]).toEqual(['1', undefined]);
});

// Without a page a relative address has no origin, so its domain is "*". The test above gets the
// page's origin for the same entry.
test.each([
  [{ host: 'https://a.example/w', entry: 'dice' }, 'https://a.example/w', 'https://a.example'],
  [{ host: '/widgets', entry: 'dice/start' }, '/widgets/dice/start', '*'],
  [{ entry: 'https://b.example/dice' }, 'https://b.example/dice', 'https://b.example'],
  [{ entry: 'dice' }, 'dice', '*'],
])('the address and domain of a widget at %o', (location, address, domain) => {
  expect(util.composeWidgetUrl(location)).toBe(address);
  expect(util.deriveWidgetDomain(location)).toBe(domain);
});

test('paths are joined with exactly one slash', () => {
  expect([
    util.joinPath('a', ''),
    util.joinPath('a/', '/b'),
    util.joinPath('a', 'b'),
    util.joinPath('a', '/b'),
  ]).toEqual(['a', 'a/b', 'a/b', 'a/b']);
  expect(util.resolveWidgetEntry('/index.html', '/widgets/', '/dice/')).toBe('/widgets/dice/index.html');
  expect(util.resolveWidgetEntry('index.html', '', 'dice')).toBe('dice/index.html');
});

test('embed URLs encode the id of the video once', () => {
  expect(util.youtubeEmbedUrl('a&b')).toBe(
    'https://www.youtube-nocookie.com/embed/a%26b?controls=0&autoplay=1&rel=0&loop=1&playlist=a%26b',
  );
  expect(util.soundcloudEmbedUrl('12')).toBe(
    'https://w.soundcloud.com/player/?url=https%3A//api.soundcloud.com/tracks/12&auto_play=true&color=%23ff5500' +
      '&show_comments=false&show_user=false&show_reposts=false&show_teaser=false&hide_related=true&visual=true',
  );
});

const area = { x: 0, y: 0, width: 1920, height: 1080 };

// The free space is split evenly: a height of 600 leaves 480, so y is 240. On the right, x is 1920
// - 500 - 10 = 1410. At the bottom, the width of 5000 is capped at 1920, height 0 means the
// default of 360, and y is 1080 - 360 - 8 = 712. The centre ignores the snap distance.
test.each([
  [{ side: 'left' }, [0, 0, 640, 1080]],
  [{ side: 'left', height: 600 }, [0, 240, 640, 600]],
  [{ side: 'right', width: 500, snapDistance: 10 }, [1410, 0, 500, 1080]],
  [{ side: 'top', width: 1000 }, [460, 0, 1000, 360]],
  [{ side: 'bottom', width: 5000, height: 0, snapDistance: 8 }, [0, 712, 1920, 360]],
  [{ side: 'center', snapDistance: 10 }, [480, 270, 960, 540]],
  [{ side: 'nowhere' as 'left' }, [0, 0, 0, 0]],
] as const)('the bounds of a window docked with %o', (request, [x, y, width, height]) => {
  expect(util.calculateDockBounds({ screenWorkArea: area, ...request })).toEqual({ x, y, width, height });
});
