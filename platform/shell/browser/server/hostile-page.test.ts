import { createServer, type Server } from 'node:http';
import type { AddressInfo } from 'node:net';
import type { Frame } from 'playwright-core';
import { afterAll, afterEach, beforeAll, expect, test } from 'vitest';
import type { PageRights, ShellWindow } from '#platform/shell';
import { proxyHost } from '#platform/shell/wire';
import { type OnScreen, openOnScreen } from '../browser.fixture.ts';
import { eventually } from '../polling.fixture.ts';
import { storeName } from './address-map.ts';

/** A server with a hostile page, which lies on the same screen as the suite's own pages. */
let elsewhere: Server;
const asked: string[] = [];
let desktop: OnScreen;
beforeAll(async () => {
  elsewhere = createServer(({ url = '' }, response) => {
    asked.push(url);
    response.writeHead(200, { 'Content-Type': 'text/html' }).end('<!doctype html><title>Elsewhere</title>');
  });
  await new Promise<void>((resolve) => elsewhere.listen(0, '127.0.0.1', resolve));
  const log = { info() {}, warn() {}, error() {} };
  desktop = await openOnScreen({ 'index.html': '<!doctype html><title>Own</title><h1>Own' }, { log });
}, 60_000);
afterAll(async () => {
  await desktop?.end();
  elsewhere.close();
  elsewhere.closeAllConnections();
});
afterEach(() => {
  for (const window of desktop.shell.windows.all()) window.destroy();
});

const site = (host: string) => `http://${host}:${(elsewhere.address() as AddressInfo).port}`;

async function open(address: string, rights?: PageRights): Promise<[Frame, ShellWindow]> {
  const window = desktop.shell.windows.create({ page: { bridge: desktop.bridge, ...(rights && { rights }) } });
  await window.page.load(address);
  return [await desktop.frameOf(window.page), window];
}

/** Opens a socket to the main process with the page's own key, without the shell's script. */
const speak = (...messages: readonly string[]) => `(async () => {
  const frame = document.body.appendChild(document.createElement('iframe'));
  const { get } = Object.getOwnPropertyDescriptor(frame.contentWindow, 'name');
  const { ticket } = JSON.parse(get.call(window));
  const socket = new WebSocket('ws://' + location.host + '/.tessaro/page?ticket=' + ticket);
  await new Promise((resolve, reject) => { socket.onopen = resolve; socket.onerror = reject; });
  for (const message of ${JSON.stringify(messages)}) socket.send(message);
  await new Promise((done) => setTimeout(done, 200));
})()`;

test("invalid messages from a page don't end the suite", async () => {
  const [frame] = await open(site('evil.localhost'));
  await frame.evaluate(speak('{', 'null', '7', '{}', '{"type":"started"}', '{"type":"call"}', '{"type":"key"}'));
  const [own] = await open(`file://${desktop.file('index.html')}`);
  expect(await own.textContent('h1')).toBe('Own');
});

test("a page can't claim to be at an address of another host", async () => {
  const [frame, window] = await open(site('evil.localhost'), { kind: 'bank', origins: [site('bank.localhost')] });
  const url = `${site('bank.localhost')}/account`;
  await frame.evaluate(speak(JSON.stringify({ type: 'started', url, title: '' })));
  expect(window.page.url()).toBe(`${site('evil.localhost')}/account`);
});

test('a page reads and writes the cookies of its own host only', async () => {
  const { cookies } = desktop.shell.sessions.default;
  const url = site('bank.localhost');
  await cookies.set({ url, name: 'XSRF-TOKEN', value: 'secret' });
  const [frame] = await open(site('evil.localhost'));
  const path = `/.tessaro/cookie?at=${encodeURIComponent(`@${new URL(url).host}/`)}`;
  expect(await frame.evaluate(`fetch('${path}').then((answer) => answer.text())`)).toBe('');
  await frame.evaluate(`fetch('${path}', { method: 'POST', body: 'planted=1' })`);
  expect((await cookies.get({ url })).map(({ name }) => name)).toEqual(['XSRF-TOKEN']);
});

test('a page can’t use the cookies of another store', async () => {
  desktop.shell.sessions.partition('persist:other');
  const [frame] = await open(site('evil.localhost'));
  const { port } = new URL(desktop.shell.address());
  const proxyPrefix = await frame.evaluate("fetch('/.tessaro/proxy-prefix').then((answer) => answer.text())");
  const ask = (path: string, store: string) => {
    const address = `http://${proxyHost(new URL(site('bank.localhost')), store)}:${port}${proxyPrefix}i${path}`;
    return frame.evaluate(`fetch('${address}', { mode: 'no-cors' }).then(() => {})`);
  };
  await ask('/other', storeName('persist:other'));
  await ask('/own', '');
  expect(asked).toContain('/own');
  expect(asked).not.toContain('/other');
});

test('a page can use screen capture and microphone only in a view that is meant for it', async () => {
  const may = (frame: Frame) =>
    frame.evaluate("['display-capture', 'microphone'].map((name) => document.featurePolicy.allowsFeature(name))");
  const rights = { kind: 'bank', origins: [site('bank.localhost')] };
  const [bank] = await open(site('bank.localhost'), rights);
  const [evil] = await open(site('evil.localhost'), rights);
  const [own] = await open(`file://${desktop.file('index.html')}`, { kind: 'own', origins: ['file:'] });
  expect([await may(bank), await may(evil), await may(own)]).toEqual([
    [true, true],
    [false, false],
    [true, true],
  ]);
});

test('a page gets no messages that are meant for the previous page', async () => {
  const rights = { kind: 'bank', origins: [site('bank.localhost')] };
  const [bank, { page }] = await open(site('bank.localhost'), rights);
  await bank.evaluate(`bridge.listen('news', () => { document.title = 'heard' })`);
  page.send('news', 'profile');
  await eventually(() => page.title()).toBe('heard');
  await page.load(site('evil.localhost'));
  const evil = await desktop.frameOf(page);
  await evil.evaluate(`bridge.listen('news', () => { document.title = 'heard' })`);
  page.send('news', 'profile');
  expect(await page.run('new Promise((done) => setTimeout(() => done(document.title), 200))')).toBe('Elsewhere');
});

test("a page can't choose entries of the application's menu or navigate the pages of other windows", async () => {
  const chosen: string[] = [];
  desktop.shell.menus.setApplicationMenu([
    { submenu: [{ label: 'Quit', click: () => chosen.push('quit') }] },
    { label: 'Tools', accelerator: 'F9', click: () => chosen.push('tools') },
  ]);
  const [own, { page }] = await open(`file://${desktop.file('index.html')}`);
  const [frame] = await open(site('evil.localhost'));
  await frame.evaluate(`for (let choice = 0; choice < 50; choice += 1) top.postMessage({ tessaro: 'accelerator', choice }, '*');
    for (let index = 0; index < top.length; index += 1) {
      if (top[index] !== window) try { top[index].location = 'about:blank' } catch {}
    }`);
  await desktop.screen.waitForTimeout(300);
  expect(chosen).not.toContain('quit');
  expect(await own.textContent('h1')).toBe('Own');
  expect(page.url()).toBe(`file://${desktop.file('index.html')}`);
  desktop.shell.menus.setApplicationMenu(undefined);
});
