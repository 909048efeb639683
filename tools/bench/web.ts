import { once } from 'node:events';
import { cpSync, readFileSync, writeFileSync } from 'node:fs';
import { createServer } from 'node:http';
import type { AddressInfo } from 'node:net';
import { join } from 'node:path';
import { text } from 'node:stream/consumers';
import { gzipSync } from 'node:zlib';
import type { BrowserContext } from 'playwright-core';
import { pause } from '#common';
import { type Cloud, startCloud } from '#platform/cloud';
import type { Report } from './measure.ts';
import { PlainBrowser } from './plain-browser.ts';
import { startSlowNetwork } from './slow-network.ts';
import { median, newFolder } from './suite.ts';

const ROUNDS = 9;

/** The delay of each request, as in a school's network (milliseconds). */
const LATENCY = 40;

/** How long a tab stays open, so that the browser keeps what it has compiled for the next visit. */
const STAY = 1000;

/**
 * From the call of the Spinner's address until a signed-in teacher sees her wheel, against an empty page that asks the
 * cloud the same and then draws a word; how long the page's process works until then; and how large the scripts are that
 * the browser loads.
 */
export async function benchWeb(report: Report): Promise<void> {
  const webPages = newFolder();
  cpSync(join(process.cwd(), 'build/prod/web'), webPages, { recursive: true });
  const cloud = await startCloud({ webPages });
  const { port } = new URL(cloud.webApps.spinner);
  const network = await startSlowNetwork(Number(port), LATENCY);
  const browser = await PlainBrowser.start([
    `--host-resolver-rules=MAP *.cloud.localhost:${port} 127.0.0.1:${network.port}`,
  ]);
  const reports = await listen();
  try {
    // The browser stores this page at the first visit.
    const page = join(webPages, 'spinner/index.html');
    const source = readFileSync(page, 'utf8');
    writeFileSync(
      page,
      source.replace('<head>', () => `<head>${reports.script}`),
    );
    await browser.prepare((context) => signIn(context, cloud));
    writeFileSync(join(webPages, 'spinner/empty.html'), `<!doctype html>${reports.script}${emptyPage(callsOf(cloud))}`);
    const open = async (address: string): Promise<Opened> => {
      const shown = reports.next();
      const before = await browser.work();
      const close = await browser.open(address);
      const opened = await shown;
      const after = await browser.work();
      await pause(STAY);
      await close();
      const work = [...after].reduce((sum, [process, time]) => sum + time - (before.get(process) ?? 0), 0);
      return { ...opened, work };
    };
    // Scripts are compiled at the first visits.
    for (let visit = 0; visit < 3; visit += 1) await open(cloud.webApps.spinner);
    const rounds: { ours: Opened; empty: Opened }[] = [];
    for (let round = 0; round < ROUNDS; round += 1) {
      const ours = await open(cloud.webApps.spinner);
      rounds.push({ ours, empty: await open(`${cloud.webApps.spinner}empty.html`) });
    }
    report({
      what: "the Spinner's first frame as a web page",
      value: median(rounds.map(({ ours, empty }) => ours.time / empty.time)),
      unit: `times an empty page with the same calls of the cloud, at ${LATENCY} ms a request`,
      atMost: 1.3,
    });
    const empty = median(rounds.map((round) => round.empty.work));
    report({
      what: 'work before that frame',
      value: median(rounds.map(({ ours }) => ours.work)),
      unit: `ms of the processor, against ${empty.toFixed(0)} for the empty page`,
      digits: 0,
    });
    const { scripts } = rounds[0]!.ours;
    const sizes = scripts.map((path) => gzipSync(readFileSync(join(webPages, 'spinner', path))).length);
    report({
      what: 'scripts before that frame',
      value: sizes.reduce((sum, size) => sum + size, 0) / 1000,
      unit: 'kB compressed',
      digits: 0,
      atMost: 350,
    });
  } finally {
    reports.stop();
    await browser.stop();
    network.stop();
    await cloud.stop();
  }
}

async function signIn(context: BrowserContext, cloud: Cloud): Promise<void> {
  await context.addCookies([{ name: 'CookieConsent', value: 'necessary:true', domain: '.cloud.localhost', path: '/' }]);
  const page = await context.newPage();
  await page.goto(cloud.webApps.spinner);
  await page.getByText('Sign in').first().click();
  await page.getByRole('button', { name: cloud.users[0]!.displayName }).click();
  await page.locator('#spinnerCircleInner').waitFor();
  await page.close();
}

interface Opened {
  /** Milliseconds until the page shows what it is for. */
  time: number;
  /** The scripts that the page has loaded by then. */
  scripts: string[];
  /** Milliseconds that the page's process has worked by then. */
  work: number;
}

type Reported = Omit<Opened, 'work'>;

/** Waits for pages with this script, which tells when they show what they are for. */
async function listen() {
  let take = (_: Reported) => {};
  const server = createServer(async (request, response) => {
    take(JSON.parse(await text(request)));
    response.writeHead(204, { connection: 'close' }).end();
  }).listen(0, '127.0.0.1');
  await once(server, 'listening');
  const { port } = server.address() as AddressInfo;
  const script = `<script>{
    const look = () => {
      if (!document.getElementById('spinnerCircleInner')) return requestAnimationFrame(look);
      requestAnimationFrame(() => {
        const time = performance.now();
        const scripts = performance.getEntriesByType('resource').map(({ name }) => new URL(name))
          .filter(({ origin, pathname }) => origin === location.origin && /^\\/assets\\/.*\\.js$/.test(pathname))
          .map(({ pathname }) => pathname);
        fetch('http://127.0.0.1:${port}', { method: 'POST', mode: 'no-cors', body: JSON.stringify({ time, scripts }) });
      });
    };
    look();
  }</script>`;
  const next = () =>
    new Promise<Reported>((resolve) => {
      take = resolve;
    });
  return { script, next, stop: () => server.close() };
}

/** The requests that the page sent before it could draw: first the profile and the permissions, then the settings. */
function callsOf(cloud: Cloud): unknown[][] {
  const last = (path: string, operation = '') => {
    const isIt = (seen: { method: string; body: string }) => seen.method !== 'OPTIONS' && seen.body.includes(operation);
    const { method, headers, body } = cloud.requests(path).findLast(isIt)!;
    const names = ['authorization', 'content-type', 'x-api-key', 'x-device-id'];
    return {
      address: `http://${headers.host}${path}`,
      method,
      body: body || undefined,
      headers: Object.fromEntries(names.flatMap((name) => (headers[name] ? [[name, headers[name]]] : []))),
    };
  };
  return [
    [last('/profile/graphql', 'getUserProfile'), last('/identity/user/permissions')],
    [last('/profile/graphql', 'getPanelAppPreference')],
  ];
}

const emptyPage = (calls: unknown[][]) => `<body><script type="module">
for (const together of ${JSON.stringify(calls)}) {
  await Promise.all(together.map(({ address, ...call }) =>
    fetch(address, { ...call, credentials: 'include' }).then((answer) => answer.json())));
}
document.body.innerHTML = '<p id="spinnerCircleInner">Spinner</p>';
</script>`;
