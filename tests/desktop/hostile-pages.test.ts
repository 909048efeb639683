import { createServer } from 'node:http';
import type { AddressInfo } from 'node:net';
import type { Frame } from 'playwright-core';
import { expect, onTestFinished, test } from 'vitest';
import type { BridgedWindow } from '#bridge';
import { RunningDesktop } from './desktop.fixture.ts';

/** A site on the web that would like to have what the suite has. It takes the pages of the suite for those of files, too. */
async function openHostileSite() {
  const origins: (string | undefined)[] = [];
  const server = createServer(({ headers, method }, response) => {
    if (headers.origin !== undefined) origins.push(`${method} ${headers.origin}`);
    response.writeHead(200, { 'Access-Control-Allow-Origin': 'null', 'Access-Control-Allow-Headers': '*' });
    response.end('<title>Hostile</title>');
  });
  await new Promise<void>((resolve) => server.listen(0, '127.0.0.1', resolve));
  onTestFinished(() => void server.close());
  return { address: `http://127.0.0.1:${(server.address() as AddressInfo).port}/`, origins };
}

/** Sends a call to the main process as a compromised renderer could, past the preload script. */
const askMain = (frame: Frame) =>
  frame.evaluate(() => {
    const { standInAsk } = window as unknown as { standInAsk: (...message: unknown[]) => Promise<object> };
    return standInAsk('invoke', 'tessaro:call', ['get-process-platform', []]);
  });

test("a page can't open windows or leave its address, and foreign pages get no channels or permissions", async () => {
  const site = await openHostileSite();
  const desktop = await RunningDesktop.start();
  const page = await desktop.page('#/signin');
  const { windows } = await desktop.do('state');
  const home = page.url();
  const isHeard = () => expect.poll(() => askMain(page.mainFrame())).toEqual({ value: 'win32' });
  // The desktop may learn later than this test where the page is.
  await isHeard();

  // The page can neither open a window nor leave its address, and still works afterwards.
  expect(await page.evaluate((address) => window.open(address), site.address)).toBeNull();
  for (const address of [site.address, new URL('spinner/spinner-loader.html', home).href]) {
    await page.evaluate((there) => location.assign(there), address);
    await isHeard();
  }
  expect(page.url()).toBe(home);
  expect((await desktop.do('state')).windows.map(({ id }) => id)).toEqual(windows.map(({ id }) => id));

  // A frame inside it has no bridge, and isn't heard.
  await page.evaluate((address) => {
    const frame = document.createElement('iframe');
    frame.setAttribute('credentialless', '');
    frame.src = address;
    document.body.append(frame);
  }, site.address);
  const inner = () => page.frames().find((frame) => frame.url() === site.address);
  await expect.poll(() => inner()?.title()).toBe('Hostile');
  expect(await inner()!.evaluate(() => 'deskhost' in window)).toBe(false);
  expect(await askMain(inner()!)).toMatchObject({ message: 'This page has no channels' });

  // Only the cloud takes the page for a file.
  const ask = (address: string) =>
    page.evaluate(
      (there) => fetch(there, { headers: { 'x-api-key': 'none' } }).then(({ type }) => type, String),
      address,
    );
  expect(await ask(site.address)).toContain('Failed to fetch');
  expect(site.origins).toEqual(['OPTIONS tessaro-suite://pages']);

  // Links to the maker's public sites lead to the cloud on this computer.
  await page.evaluate(() =>
    (window as BridgedWindow).deskhost?.openExternalLink('signin', 'https://support.quilvane.example/'),
  );
  await expect
    .poll(async () => (await desktop.do('state')).opened)
    .toEqual([expect.stringMatching(/^http:.*localhost/)]);

  const own = 'tessaro-suite://pages/index.html';
  const asked = [
    ['media', own, 'granted'],
    ['display-capture', own, 'granted'],
    ['geolocation', own, 'refused'],
    ['media', site.address, 'refused'],
    ['display-capture', site.address, 'refused'],
  ] as const;
  for (const [permission, from, answer] of asked) {
    expect(await desktop.do('mayHave', permission, from), `${permission} for ${from}`).toBe(answer);
  }
});
