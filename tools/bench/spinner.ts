/*
 * Serves the built spinner page and two small pages of its own from a local server, counts the
 * frames that a browser draws while the wheel turns, and reports that rate as a share of what an
 * empty page reaches in the same tab. The host page holds the spinner page in an iframe and
 * answers its calls of `window.deskhost`, so the wheel gets its list from constants here.
 */
import { existsSync } from 'node:fs';
import { readFile } from 'node:fs/promises';
import { createServer } from 'node:http';
import type { AddressInfo } from 'node:net';
import { extname, join } from 'node:path';
import type { Frame } from 'playwright-core';
import type { Report } from './measure.ts';
import { inBrowser } from './suite.ts';

/**
 * Taken from the working directory, so the bench must be started at the root of the project, after
 * the production build.
 */
const folder = join(process.cwd(), 'build/prod/dist-deskhost/spinner');

/** How often the browser draws while a wheel of 50 items turns, against the same browser with an empty page. */
export async function benchSpinner(report: Report): Promise<void> {
  const server = createServer(async ({ url = '/' }, response) => {
    const path = new URL(url, 'http://bench').pathname;
    const file = join(folder, path);
    // The pages made here win over files of the build. A path that is in neither gives undefined,
    // and so a 404 with an empty body.
    const body = pages[path] ?? (existsSync(file) ? await readFile(file) : undefined);
    response.setHeader('content-type', types[extname(path)] ?? 'application/octet-stream');
    response.writeHead(body === undefined ? 404 : 200).end(body);
  }).listen(0, '127.0.0.1');
  // Port 0 lets the system choose a free one, which `address()` only knows once the server
  // listens.
  await new Promise((resolve) => server.once('listening', resolve));
  const address = `http://127.0.0.1:${(server.address() as AddressInfo).port}`;
  try {
    const ratio = await inBrowser(async (browser) => {
      const page = await browser.newPage({ viewport: { width: 1280, height: 900 } });
      const measure = async (path: string, prepare: (frame: Frame) => Promise<void>) => {
        await page.goto(`${address}${path}`);
        // The last frame is the iframe on the host page, and the page itself on the empty one,
        // which has no other.
        const frame = page.frames().at(-1)!;
        await prepare(frame);
        return frame.evaluate<number>(framesPerSecond);
      };
      const ratios: number[] = [];
      // Both pages are measured in each round, so that a slow spell of the machine weighs on both.
      // Of the five sorted ratios, the one at index 2 is the median.
      for (let round = 0; round < 5; round += 1) {
        const turning = await measure('/host.html', (frame) => frame.locator('#spinnerCircleInner').click());
        ratios.push(turning / (await measure('/empty.html', async () => {})));
      }
      return ratios.sort((one, other) => one - other)[2]!;
    });
    report({
      what: 'a turning wheel of 50 items',
      value: ratio,
      unit: 'of the frame rate of an empty page',
      atLeast: 0.95,
    });
  } finally {
    server.close();
    // `close()` refuses new connections but doesn't cut those in use, which would keep the process
    // alive.
    server.closeAllConnections();
  }
}

/**
 * Runs as text inside the frame, so it can't use anything of this module. It divides by the time
 * that really passed, not by 2500: 150 frames in 2500 ms are 60 a second.
 */
const framesPerSecond = `new Promise((resolve) => {
  const start = performance.now();
  let frames = 0;
  const draw = () => {
    frames += 1;
    const passed = performance.now() - start;
    if (passed < 2500) requestAnimationFrame(draw);
    else resolve((1000 * frames) / passed);
  };
  requestAnimationFrame(draw);
})`;

/**
 * Browsers refuse module scripts that don't come with a JavaScript type, so an extension that the
 * build newly uses may have to be added.
 */
const types: Readonly<Record<string, string>> = {
  '.html': 'text/html',
  '.js': 'text/javascript',
  '.css': 'text/css',
  '.svg': 'image/svg+xml',
};

const list = {
  id: 1,
  list_name: 'Class 4b',
  list_value: Array.from({ length: 50 }, (_, at) => ({ title: `Pupil ${at + 1}`, color: '#6D61F0' })),
  last_accessed_date: 1,
  settings: {
    celebration: { fileName: 'none' },
    sound: { fileName: 'none' },
    spinDuration: 6,
    displaySelection: true,
    repeatSelection: true,
  },
  style: { id: '0' },
};
/**
 * The selected id must be that of `list`. The host page hands this out under key 1, the window id
 * that it also announces. It is stringified twice there: once for the text that the call returns,
 * and once to make that text a literal in the script.
 */
const settings = { editWindow: 'Empty', addEditSpinner: { selectedSpinnerListId: 1 }, spinnerList: [list] };

/** The least that a Spinner needs around it. */
const pages: Readonly<Record<string, string>> = {
  '/empty.html': '<!doctype html>',
  '/host.html': `<!doctype html><style>body { margin: 0 } iframe { width: 100vw; height: 100vh; border: 0 }</style><script>
    const tell = (message) => frames[0].postMessage(message, location.origin);
    window.deskhost = {
      getSignInStatus: async () => ({ signedIn: true }),
      getWidgetConfig: async () => ({}),
      getWidgetWindowIds: () => tell({ type: 'qvn.v1.windowIds', windowId: 1, idList: [1] }),
      secureStorageAction: async () => ${JSON.stringify(JSON.stringify({ spinner: { 1: settings } }))},
      updateSpinnerSecureStorage() {},
      trackTelemetryEvent() {},
    };
    addEventListener('message', ({ data: { type } }) => type === 'qvn.v1.appLocale' && tell({ type, locale: 'en' }));
  </script><iframe src="spinner.html"></iframe>`,
};
