import { readFile } from 'node:fs/promises';
import { createServer } from 'node:http';
import type { AddressInfo } from 'node:net';
import { extname, join } from 'node:path';
import type { Frame, Page } from 'playwright-core';
import { launchTool } from './launch-tool.ts';
import type { Report } from './measure.ts';
import { signInBefore } from './sign-in-before.ts';
import { firstPage, inBrowser, median, newFolder, startSuite } from './suite.ts';

const pages = join(process.cwd(), 'build/prod/dist-deskhost');
const widget = '/widgets/dice/index.html';

/**
 * From the click on a tool to the first frame of the widget's page, which is drawn behind its splash, against the same
 * page in an empty frame of a bare server.
 */
export async function benchWidget(report: Report): Promise<void> {
  const files = await serveFiles();
  const userData = newFolder();
  signInBefore(userData, 'ada', 'prod');
  const ratio = await inBrowser(async (browser) => {
    const suite = await startSuite(userData);
    try {
      const bare = await browser.newPage();
      await bare.goto(`http://bare.localhost:${files.port}/`);
      const screen = await browser.newPage();
      await screen.goto(suite.address);
      const launcher = await firstPage(screen);
      await launcher.locator('.UtilityBelt.open').waitFor();
      await launcher.evaluate(noteClicks);
      const ratios: number[] = [];
      for (let round = 0; round < 9; round += 1) {
        const ours = await timeLaunch(screen, launcher);
        const bareFrame = await timeFrame(bare, `http://dice.localhost:${files.port}${widget}`);
        ratios.push(ours / bareFrame);
      }
      return median(ratios);
    } finally {
      await suite.stop();
    }
  });
  files.close();
  report({
    what: "click to the widget's first frame",
    value: ratio,
    unit: 'times the same page in an empty frame',
    atMost: 1.5,
  });
}

async function timeLaunch(screen: Page, launcher: Frame): Promise<number> {
  const [page] = await Promise.all([nextWidget(screen), launchTool(screen, launcher, 'Dice')]);
  const drawn = await page.evaluate<number>(firstFrame);
  await screen.locator('section[aria-label="Dice"]').getByRole('button', { name: 'Close' }).click();
  await screen.waitForFunction(`!document.querySelector('section[aria-label="Dice"]')`);
  return drawn - (await launcher.evaluate<number>('window.clickedAt'));
}

async function timeFrame(bare: Page, address: string): Promise<number> {
  const fillFrame = `(() => {
    document.body.innerHTML = '<iframe width="500" height="480"></iframe>';
    document.querySelector('iframe').src = '${address}';
    return performance.timeOrigin + performance.now();
  })()`;
  const [page, begun] = await Promise.all([nextWidget(bare), bare.evaluate<number>(fillFrame)]);
  const drawn = await page.evaluate<number>(firstFrame);
  await bare.evaluate(`document.body.innerHTML = ''`);
  return drawn - begun;
}

function nextWidget(page: Page): Promise<Frame> {
  return page.waitForEvent('framenavigated', (frame) => frame.url().includes(widget));
}

const noteClicks = `addEventListener('click', () => {
  window.clickedAt = performance.timeOrigin + performance.now();
}, true)`;

/** When the page was first seen, by a clock that all pages share. */
const firstFrame = `new Promise((resolve) => {
  new PerformanceObserver((list) => {
    const drawn = list.getEntriesByName('first-contentful-paint')[0];
    if (drawn) resolve(performance.timeOrigin + drawn.startTime);
  }).observe({ type: 'paint', buffered: true });
})`;

async function serveFiles(): Promise<{ port: number; close(): void }> {
  const types: Readonly<Record<string, string>> = {
    '.js': 'text/javascript',
    '.css': 'text/css',
    '.html': 'text/html',
  };
  const server = createServer(async (request, response) => {
    const path = new URL(request.url ?? '/', 'http://localhost').pathname;
    const file = path === '/' ? '<!doctype html><body>' : await readFile(join(pages, path)).catch(() => '');
    response.writeHead(200, {
      'content-type': types[extname(path)] ?? (path === '/' ? 'text/html' : 'application/octet-stream'),
      'origin-agent-cluster': '?1',
    });
    response.end(file);
  });
  await new Promise<void>((resolve) => server.listen(0, '127.0.0.1', resolve));
  return { port: (server.address() as AddressInfo).port, close: () => server.close() };
}
