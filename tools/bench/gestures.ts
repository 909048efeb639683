/*
 * Serves the gesture bench page from a Vite development server, lets that page time its pointer
 * moves in a browser, and reports the two times it returns as an added cost per move and as the
 * share of a second left free.
 */
import { createServer } from 'vite';
import type { Report } from './measure.ts';
import { inBrowser } from './suite.ts';

const movesPerSecond = 10 * 240;

/** Measures how long a browser works on a pointer move with ten recognizers. */
export async function benchGestures(report: Report): Promise<void> {
  const { bare, recognized } = await measure();
  report({
    what: 'time that ten recognizers add to a pointer move',
    value: recognized - bare,
    unit: 'µs',
    digits: 1,
    atMost: 30,
  });
  // Turns microseconds per move into a share of a second: at 30 µs, 2400 moves take 72,000 µs,
  // which leaves 92.8 % free.
  report({
    what: 'time that ten fingers leave free at 240 moves a second',
    value: 100 * (1 - (movesPerSecond * recognized) / 1e6),
    unit: '%',
    digits: 1,
    atLeast: 90,
  });
}

async function measure(): Promise<{ bare: number; recognized: number }> {
  const server = await createServer({
    configFile: false,
    logLevel: 'error',
    cacheDir: 'build/.vite',
    server: { host: '127.0.0.1', port: 0, hmr: false, watch: null },
    optimizeDeps: { noDiscovery: true },
  });
  await server.listen();
  try {
    return await inBrowser(async (browser) => {
      const page = await browser.newPage();
      await page.goto(new URL('/gestures/bench/', server.resolvedUrls!.local[0]).href);
      return page.evaluate('measureMoves()');
    });
  } finally {
    await server.close();
  }
}
