import { cpSync, readFileSync, writeFileSync } from 'node:fs';
import { join } from 'node:path';
import { gzipSync } from 'node:zlib';
import type { BrowserContext, Page } from 'playwright-core';
import { type Cloud, startCloud } from '#platform/cloud';
import type { Report } from './measure.ts';
import { inBrowser, median, newFolder } from './suite.ts';

const ROUNDS = 9;

/** The delay of each request, as in a school's network (milliseconds). */
const LATENCY = 40;

/**
 * From the call of the Spinner's address until a signed-in teacher sees her wheel, against an empty page that asks the
 * cloud the same and then draws a word; how long the page computes until then; and how large the scripts are that the
 * browser loads.
 */
export async function benchWeb(report: Report): Promise<void> {
  const webPages = newFolder();
  cpSync(join(process.cwd(), 'build/prod/web'), webPages, { recursive: true });
  const cloud = await startCloud({ webPages });
  try {
    await inBrowser(async (browser) => {
      const context = await browser.newContext({ locale: 'en', serviceWorkers: 'block' });
      await signIn(context, cloud);
      const first = await openPage(context, cloud.webApps.spinner);
      writeFileSync(join(webPages, 'spinner/empty.html'), emptyPage(callsOf(cloud)));
      const rounds: { ours: Opened; empty: Opened }[] = [];
      for (let round = 0; round < ROUNDS; round += 1) {
        const ours = await openPage(context, cloud.webApps.spinner);
        rounds.push({ ours, empty: await openPage(context, `${cloud.webApps.spinner}empty.html`) });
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
      const sizes = first.scripts.map((path) => gzipSync(readFileSync(join(webPages, 'spinner', path))).length);
      report({
        what: 'scripts before that frame',
        value: sizes.reduce((sum, size) => sum + size, 0) / 1000,
        unit: 'kB compressed',
        digits: 0,
        atMost: 350,
      });
    });
  } finally {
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
  /** Milliseconds that the page's thread has worked by then. */
  work: number;
  /** The scripts that the page has loaded by then. */
  scripts: string[];
}

async function openPage(context: BrowserContext, address: string): Promise<Opened> {
  const page: Page = await context.newPage();
  const tools = await context.newCDPSession(page);
  const network = { offline: false, latency: LATENCY, downloadThroughput: -1, uploadThroughput: -1 };
  await tools.send('Network.emulateNetworkConditions', network);
  await tools.send('Performance.enable', { timeDomain: 'threadTicks' });
  await page.addInitScript(`window.shown = new Promise((resolve) => {
    const look = () => {
      if (!document.getElementById('spinnerCircleInner')) return requestAnimationFrame(look);
      requestAnimationFrame(() => resolve({
        time: performance.now(),
        scripts: performance.getEntriesByType('resource').map(({ name }) => new URL(name))
          .filter(({ origin, pathname }) => origin === location.origin && /^\\/assets\\/.*\\.js$/.test(pathname))
          .map(({ pathname }) => pathname),
      }));
    };
    look();
  })`);
  await page.goto(address, { waitUntil: 'commit' });
  const shown = await page.evaluate<Omit<Opened, 'work'>>('window.shown');
  const { metrics } = await tools.send('Performance.getMetrics');
  const work = 1000 * metrics.find(({ name }) => name === 'TaskDuration')!.value;
  await page.close();
  return { ...shown, work };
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

const emptyPage = (calls: unknown[][]) => `<!doctype html><body><script type="module">
for (const together of ${JSON.stringify(calls)}) {
  await Promise.all(together.map(({ address, ...call }) =>
    fetch(address, { ...call, credentials: 'include' }).then((answer) => answer.json())));
}
document.body.innerHTML = '<p id="spinnerCircleInner">Spinner</p>';
</script>`;
