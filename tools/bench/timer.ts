/*
 * Builds the Timer's demo into a temporary folder, serves it with Vite's preview, and measures two
 * things there: the processor time of four running Timers against four bare rings, and how far a
 * countdown is from the clock when its page is busy. Rings, Timers and countdown each get a
 * browser of their own, one after the other, so that none adds to the load of another.
 */
import { mkdtempSync, rmSync } from 'node:fs';
import { tmpdir } from 'node:os';
import { join } from 'node:path';
import type { Browser, Page } from 'playwright-core';
import { build, preview } from 'vite';
import type { Report } from './measure.ts';
import { inBrowser } from './suite.ts';

/**
 * Milliseconds, while `processorTime` gives seconds of the processor. Only the ratio of two such
 * times is reported, so its unit cancels out.
 */
const MEASURED = 10_000;

/**
 * Measures the processor time of a running Timer against that of its ring alone, and how exact it is in a busy page.
 */
export async function benchTimer(report: Report): Promise<void> {
  const folder = mkdtempSync(join(tmpdir(), 'timer-'));
  const common = { configFile: join(process.cwd(), 'timer/demo/vite.config.mjs'), logLevel: 'error' } as const;
  await build({ ...common, build: { outDir: folder, emptyOutDir: true } });
  // Must serve the folder that was just built. The port is chosen at the start, so the address is
  // read from the server afterwards.
  const server = await preview({ ...common, build: { outDir: folder }, preview: { host: '127.0.0.1', port: 0 } });
  const address = new URL('faces.html?settings={"appMode":"Timer"}', server.resolvedUrls!.local[0]).href;
  try {
    const rings = await processorTime((page) => page.setContent(`${bareRing}<script>${drain}</script>`));
    const timers = await processorTime(async (page) => {
      await page.goto(address);
      await page.click('#play-icon-button');
    });
    report({
      what: 'four running Timers',
      value: timers / rings,
      unit: 'times the processor time of four bare rings',
      atMost: 1.3,
    });
    const late = await inBrowser((browser) => lateness(browser, address));
    report({
      what: 'countdown in a busy page, after a minute',
      value: late,
      unit: 'ms from the clock',
      digits: 0,
      atMost: 50,
    });
  } finally {
    // The server goes first, since it serves from the folder that is then removed.
    await server.close();
    rmSync(folder, { recursive: true });
  }
}

/** The ring of the face without its digits. */
const bareRing = `
  <body style="margin: 16px; background: #282036">
  <svg viewBox="0 0 100 100" width="568" height="568" fill="none" stroke="#DA99FF" stroke-width="4">
    <circle cx="50" cy="50" r="45" stroke-opacity="0.2" />
    <circle cx="50" cy="50" r="45" pathLength="1" stroke-dasharray="1 1" stroke-linecap="round" transform="rotate(-90 50 50)" />
  </svg>`;
/**
 * The second circle has a `pathLength` of 1, so an offset from 0 to 1 empties the whole ring. The
 * 300 seconds far outlast the pause and the measurement, so the ring keeps moving throughout.
 */
const drain = `document.querySelectorAll('circle')[1].animate(
  [{ strokeDashoffset: 0 }, { strokeDashoffset: 1 }], { duration: 300_000, fill: 'forwards' })`;

/** Seconds that all processes of a browser take for four windows of a kind. */
function processorTime(open: (page: Page) => Promise<unknown>): Promise<number> {
  return inBrowser(async (browser) => {
    for (let window = 0; window < 4; window += 1) {
      // The bare ring fills this exactly: 568 pixels and a margin of 16 on both sides.
      const context = await browser.newContext({ viewport: { width: 600, height: 600 } });
      await open(await context.newPage());
    }
    // Opening the pages isn't measured.
    await pause(3000);
    const before = await spent(browser);
    await pause(MEASURED);
    // The totals run from the start of each process, so only their difference belongs to the
    // measured time.
    return (await spent(browser)) - before;
  });
}

/**
 * Adds up all types of process, since drawing also costs time outside the page's own.
 */
async function spent(browser: Browser): Promise<number> {
  const protocol = await browser.newBrowserCDPSession();
  const { processInfo } = await protocol.send('SystemInfo.getProcessInfo');
  await protocol.detach();
  return processInfo.reduce((sum, { cpuTime }) => sum + cpuTime, 0);
}

/**
 * The script blocks the page for 50 to 450 ms at a time, with breaks of 100 ms, and after a minute
 * waits for the next change of the seconds. If 239 s are shown 61,020 ms after the click, 61 s
 * have been counted and the result is 20 ms. This takes a countdown that begins at 300 s; another
 * length would show up as lateness.
 */
async function lateness(browser: Browser, address: string): Promise<number> {
  const page = await browser.newPage();
  await page.goto(address);
  return page.evaluate<number>(runBesideWork);
}

/** Milliseconds between a redraw and the second that it shows, after a minute in which the page was mostly busy. */
const runBesideWork = `(async () => {
  document.getElementById('play-icon-button').click();
  const start = performance.now();
  while (performance.now() < start + 60_000) {
    const end = performance.now() + 50 + 400 * Math.random();
    while (performance.now() < end);
    await new Promise((resolve) => setTimeout(resolve, 100));
  }
  const read = (field) => Number.parseInt(document.getElementById(field + '-timer').ariaLabel);
  return new Promise((resolve) => {
    const look = () => {
      const shown = 60 * read('minutes') + read('seconds');
      resolve(Math.abs(performance.now() - start - (300 - shown) * 1000));
    };
    new MutationObserver(look).observe(document.getElementById('seconds-timer'), { attributeFilter: ['aria-label'] });
  });
})()`;

const pause = (milliseconds: number) => new Promise((resolve) => setTimeout(resolve, milliseconds));
