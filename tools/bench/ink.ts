/*
 * Builds the whiteboard's bench pages, serves the result and drives them in a browser. Scripts
 * given as strings call functions of the page, which prepare a board and count frames or times
 * there. Costs are found by comparison with a page that does less, so that the browser's own work
 * drops out. The measurements run in turn on one server, and their contexts are closed before the
 * next one starts.
 */
import { join } from 'node:path';
import type { Browser, CDPSession, Page } from 'playwright-core';
import { build, preview } from 'vite';
import type { Report } from './measure.ts';
import { inBrowser } from './suite.ts';

const fingers = 10;
const movesPerSecond = 240;
const strokes = 2000;
/**
 * Milliseconds of a frame at 60 Hz, about 16.67.
 */
const frame = 1000 / 60;

/** Ink under the pointer against a bare canvas, and what ten fingers leave of a frame on a full slide. */
export async function benchInk(report: Report): Promise<void> {
  const root = join(process.cwd(), 'whiteboard/bench');
  const outDir = join(process.cwd(), 'build/bench/ink');
  const configFile = false;
  // The preview below serves what this writes, so the build has to finish first. The output lies
  // outside the root, where Vite empties a folder only if told to.
  await build({ configFile, root, base: './', logLevel: 'error', build: { outDir, emptyOutDir: true } });
  const server = await preview({
    configFile,
    root,
    build: { outDir },
    preview: { port: 0, host: '127.0.0.1' },
  });
  const address = server.resolvedUrls!.local[0]!;
  try {
    await inBrowser(async (browser) => {
      // Uses the default scale of 2, so the viewport of 1920 × 1080 is drawn with 3840 × 2160
      // pixels.
      const open = (begin: string) => openPage(browser, address, begin);
      const bare = await delayOf(await open('openBareCanvas()'));
      const ink = await delayOf(await open('openBoard()'));
      report({
        what: 'ink after a pointer move',
        value: ink - bare,
        unit: 'frames later than a line on a bare canvas',
        atMost: 1,
      });
      // This page gets the same pointer events without a board, so its cost is that of the events
      // alone. With 1 ms here and 9 ms while drawing, 8 of 16.67 ms are spent and 52 % of the
      // frame is free.
      const events = await costOf(await open('undefined'));
      const drawing = await costOf(await open(`openBoard().then(() => fill(${strokes}))`));
      report({
        what: 'frame left free by ten fingers at 240 moves a second on a full 4K slide',
        value: 100 * (1 - (drawing - events) / frame),
        unit: '%',
        digits: 0,
        atLeast: 50,
      });
      await measureLesson(report, (begin) => openPage(browser, address, begin, 1));
      await measureRecording(report, await openPage(browser, address, `openRecording(${strokes}, 10)`, 1));
    });
  } finally {
    await server.close();
  }
}

/** Frame rates of a full slide that is moved, against those of an empty one: the best of four tries each. */
async function measureLesson(report: Report, open: (begin: string) => ReturnType<typeof openPage>): Promise<void> {
  // The full board has the 2000 objects of the slide and 3000 more, the 5000 named in the result.
  const [empty, full] = [await open('openLesson(1, 0)'), await open(`openLesson(${strokes}, 3000)`)];
  for (const [work, what] of [
    ['pan', 'pushed'],
    ['zoom', 'zoomed'],
    ['drag', 'with 500 of them dragged'],
  ]) {
    const rates = { empty: 0, full: 0 };
    // Empty and full take turns, so that a slow moment of the machine meets both, and the maximum
    // drops the tries it disturbed.
    for (let attempt = 0; attempt < 4; attempt++) {
      for (const [name, { page }] of [['empty', empty] as const, ['full', full] as const]) {
        rates[name] = Math.max(rates[name], await page.evaluate<number>(`framesWhile('${work}', 120)`));
      }
    }
    report({
      what: `a slide of ${strokes} objects on a board of 5000, ${what}`,
      value: rates.full / rates.empty,
      unit: 'of the frame rate of an empty one',
      atLeast: 0.8,
    });
  }
  for (const { page } of [empty, full]) await page.context().close();
}

/** To a place of a recorded lesson, against turning to the slide as it is: the slowest of some places on the way. */
async function measureRecording(report: Report, { page }: { page: Page }): Promise<void> {
  // The faster of two turns is the basis and the slowest place is held against it, which is the
  // strictest pairing: turns of 40 and 30 ms and a slowest place of 54 ms give 1.8.
  const turns = [await page.evaluate<number>('turnTime()'), await page.evaluate<number>('turnTime()')];
  // The places go back and forth, so that jumps in both directions count.
  const seeks = await page.evaluate<number[]>('seekTimes([0.9, 0.1, 0.5, 0.95, 0.3, 0.99, 0.02, 0.7])');
  await page.context().close();
  report({
    what: `a place in a recording of ten minutes with ${strokes} objects and a film`,
    value: Math.max(...seeks) / Math.min(...turns),
    unit: 'times as long as turning to that slide',
    atMost: 2,
  });
}

/**
 * Gives the page a context of its own, which the measuring functions close when they are done. A
 * promise returned by the begin script is awaited, so the board is ready on return.
 */
async function openPage(
  browser: Browser,
  address: string,
  begin: string,
  deviceScaleFactor = 2,
): Promise<{ page: Page; cdp: CDPSession }> {
  const context = await browser.newContext({ viewport: { width: 1920, height: 1080 }, deviceScaleFactor });
  const page = await context.newPage();
  await page.goto(address);
  await page.evaluate(begin);
  return { page, cdp: await context.newCDPSession(page) };
}

/** How many frames pass from a move of the pointer until its ink is on the canvas. */
async function delayOf({ page }: { page: Page }): Promise<number> {
  await page.mouse.move(200, 200);
  await page.mouse.down();
  // The steps run from x = 220 to 1400 and stay inside the viewport. The button remains down, as
  // closing the context ends the stroke.
  for (let step = 1; step <= 60; step++) await page.mouse.move(200 + 20 * step, 200 + 8 * (step % 9));
  await page.waitForFunction('delays.length >= 50');
  const delays = await page.evaluate<number[]>('delays.map(({ frames }) => frames)');
  await page.context().close();
  return delays.reduce((sum, frames) => sum + frames, 0) / delays.length;
}

/** Milliseconds that the page's thread works on a frame in which ten fingers draw. */
async function costOf({ page, cdp }: { page: Page; cdp: CDPSession }): Promise<number> {
  const frames = 300;
  // Ten fingers with 240 / 60 = 4 moves each in a frame.
  const draw = (count: number) => page.evaluate(`drawWithFingers(${fingers}, ${movesPerSecond / 60}, ${count})`);
  // A first run warms the page up before the counter is read.
  await draw(60);
  await cdp.send('Performance.enable');
  const before = await taskTime(cdp);
  await draw(frames);
  const spent = (await taskTime(cdp)) - before;
  await page.context().close();
  return spent / frames;
}

/**
 * The metric is a running total in seconds, so callers need the difference of two readings. It can
 * be read only after Performance.enable.
 */
async function taskTime(cdp: CDPSession): Promise<number> {
  const { metrics } = await cdp.send('Performance.getMetrics');
  return 1000 * metrics.find(({ name }) => name === 'TaskDuration')!.value;
}
