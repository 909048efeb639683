/*
 * Times how long the Spinner takes to appear in the suite and in a bare page, in pairs, and
 * reports the median of the ratios. One local server has three roles: it is the cloud for both
 * sides, it delivers the bare page, and it delivers the Spinner's files to the frame in that page.
 * Start times come from the page that triggers the opening and end times from the Spinner's own
 * frame, so both are converted to wall-clock time before they are subtracted.
 */
import { readFile, writeFile } from 'node:fs/promises';
import { createServer, type IncomingMessage, type ServerResponse } from 'node:http';
import type { AddressInfo } from 'node:net';
import { extname, join } from 'node:path';
import type { Frame, Page } from 'playwright-core';
import type { Report } from './measure.ts';
import { signInBefore } from './sign-in-before.ts';
import { firstPage, inBrowser, median, newFolder, startSuite } from './suite.ts';

const ROUNDS = 11;
const spinnerFolder = join(process.cwd(), 'build/prod/dist-deskhost/spinner');

/**
 * Measures the time from the request for a Spinner to the first frame of the app, against the same page in an empty
 * frame whose host answers at once. Both start a process of their own and use the same cloud.
 */
export async function benchMicroApp(report: Report): Promise<void> {
  const server = await serveSpinnerAndCloud();
  const userData = newFolder();
  signInBefore(userData, 'ada', 'prod');
  const settings = join(userData, 'settings-of-deployment.json');
  // The server's port is known only once it listens, so the settings are written here, before the
  // suite starts with their path.
  await writeFile(settings, JSON.stringify({ stages: { orprod: { API_URL: `http://127.0.0.1:${server.port}` } } }));
  const ratio = await inBrowser(async (browser) => {
    const suite = await startSuite(userData, [`--settings=${settings}`]);
    try {
      const bare = await browser.newPage();
      await bare.goto(`http://bare.localhost:${server.port}/`);
      const screen = await browser.newPage();
      await screen.goto(suite.address);
      const launcher = await firstPage(screen);
      await launcher.locator('.UtilityBelt.open').waitFor();
      const ratios: number[] = [];
      for (let round = 0; round < ROUNDS; round += 1) {
        const ours = await timeWindow(screen, launcher);
        // Both times of a ratio are taken right after each other, so that a busy moment of the
        // machine affects both. For example, 600 ms in the suite against 400 ms in the frame gives
        // 1.5, which just meets the aim.
        ratios.push(ours / (await timeFrame(bare, server.port)));
      }
      return median(ratios);
    } finally {
      await suite.stop();
    }
  });
  // The browser and the suite have ended by now, so nobody needs the cloud any more.
  server.close();
  report({
    what: "click to the Spinner's first frame",
    value: ratio,
    unit: 'times the same page in an empty frame',
    atMost: 1.5,
  });
}

async function timeWindow(screen: Page, launcher: Frame): Promise<number> {
  // The wait for the frame is listed first, so that its listener exists before the click's action
  // runs. The other way round, a fast navigation could go unnoticed.
  const [drawn, begun] = await Promise.all([
    firstFrame(screen),
    launcher.evaluate<number>(begin(`window.open('spinner/spinner-loader.html?label=Spinner', '_blank')`)),
  ]);
  const window = screen.locator('section[aria-label="Spinner"]');
  // The next round has to open a new window, so this one must be gone before its time is returned.
  await window.getByRole('button', { name: 'Close' }).click();
  await window.waitFor({ state: 'detached' });
  return drawn - begun;
}

async function timeFrame(bare: Page, port: number): Promise<number> {
  const [drawn, begun] = await Promise.all([
    firstFrame(bare),
    bare.evaluate<number>(begin(openFrame(`http://spinner.bare.localhost:${port}/host.html`))),
  ]);
  // Removes the outer frame together with the Spinner in it, so that the next round begins with an
  // empty page.
  await bare.evaluate(`document.querySelector('iframe').remove()`);
  return drawn - begun;
}

/** A script that runs the action, and returns the time at which it began, by a clock that all pages share. */
const begin = (action: string) => `(() => {
  const now = performance.timeOrigin + performance.now();
  ${action};
  return now;
})()`;

/** When the next Spinner is first seen, by the same clock. */
async function firstFrame(page: Page): Promise<number> {
  // The event also comes for frames within frames. The slash in the pattern keeps out
  // spinner-loader.html and host.html, which navigate before the Spinner does.
  const spinner = await page.waitForEvent('framenavigated', (frame) => frame.url().includes('/spinner.html'));
  // The first paint may have happened before this script runs, and the buffered option delivers it
  // all the same. Its start time counts from the frame's own time origin, which is therefore
  // added.
  return spinner.evaluate<number>(`new Promise((resolve, reject) => {
    setTimeout(() => reject(new Error('The Spinner draws nothing')), 30_000);
    new PerformanceObserver((list) => {
      const drawn = list.getEntriesByName('first-contentful-paint')[0];
      if (drawn) resolve(performance.timeOrigin + drawn.startTime);
    }).observe({ type: 'paint', buffered: true });
  })`);
}

/** The Spinner's files, a page that can frame them, and a cloud that keeps one record. */
async function serveSpinnerAndCloud(): Promise<{ port: number; close(): void }> {
  let record: unknown = null;
  const answer = async (request: IncomingMessage, response: ServerResponse) => {
    const path = new URL(request.url ?? '/', 'http://localhost').pathname;
    // Serves reads and writes alike: a request with jsonData replaces the record, one without
    // leaves it. The answer stands under the name of the operation, and is null until something
    // has been stored.
    if (path.endsWith('/graphql')) {
      const { operationName, variables } = JSON.parse(await readBody(request));
      record = variables.jsonData ?? record;
      response.setHeader('content-type', 'application/json');
      response.end(JSON.stringify({ data: { [operationName]: record && { json: record } } }));
      return;
    }
    // The two built-in pages go first, and other paths are read from the Spinner's build, such as
    // /spinner.html. A file that does not exist rejects, which the server turns into a 404.
    const file = pages[path] ?? (await readFile(join(spinnerFolder, path)));
    // As in the suite: a process for each host, and browser storage for all below one site.
    response.setHeader('origin-agent-cluster', '?1');
    response.setHeader('content-type', types[extname(path)] ?? 'text/html');
    response.end(file);
  };
  const server = createServer((request, response) => {
    answer(request, response).catch(() => response.writeHead(404).end());
  });
  // Port 0 lets the system choose a free one, which can be read only after listening has begun.
  await new Promise<void>((resolve) => server.listen(0, '127.0.0.1', resolve));
  const close = () => {
    server.close();
    // A browser keeps connections open for reuse, and close alone would wait for them.
    server.closeAllConnections();
  };
  return { port: (server.address() as AddressInfo).port, close };
}

async function readBody(request: IncomingMessage): Promise<string> {
  let text = '';
  for await (const part of request) text += part;
  return text;
}

/**
 * Paths without an entry here, such as / and those of HTML pages, are sent as text/html.
 */
const types: Readonly<Record<string, string>> = {
  '.js': 'text/javascript',
  '.css': 'text/css',
  '.svg': 'image/svg+xml',
  '.mp3': 'audio/mpeg',
};

/**
 * The host page defines its deskhost object before its iframe is parsed, so the Spinner finds it
 * from the start. Its API domain is the page's own origin, which leads requests back to this
 * server. Window ids and the locale are answered by messages to the iframe.
 */
const pages: Readonly<Record<string, string>> = {
  '/': '<!doctype html><body>',
  '/host.html': `<!doctype html><body><script>
  const tell = (message) => document.querySelector('iframe').contentWindow.postMessage(message, location.origin);
  window.deskhost = {
    getSignInStatus: async () => ({ signedIn: true }),
    getWidgetConfig: async () => ({ QUILVANE_API_DOMAIN: location.origin, QUILVANE_API_KEY: 'none' }),
    getWidgetWindowIds: () => tell({ type: 'qvn.v1.windowIds', windowId: 1, idList: [1] }),
    secureStorageAction: async () => '{}',
    updateSpinnerSecureStorage() {},
    trackTelemetryEvent() {},
  };
  addEventListener('message', ({ data }) => data.type === 'qvn.v1.appLocale' && tell({ ...data, locale: 'en' }));
</script><iframe name="Spinner" src="spinner.html" width="480" height="460"></iframe>`,
};

/**
 * Gives two levels of frames, as the address is that of the host page, which frames the Spinner
 * itself.
 */
const openFrame = (address: string) =>
  `document.body.innerHTML = '<iframe src="${address}" width="500" height="480"></iframe>'`;
