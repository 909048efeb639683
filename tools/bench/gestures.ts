import { createServer } from 'vite';
import { inBrowser } from './suite.ts';

const movesPerSecond = 10 * 240;
/** Ten fingers may take a tenth of every frame. */
const budget = 0.1;

/** What a pointer move costs with ten recognizers that all follow it, measured in a real browser. */
export async function benchGestures(): Promise<string[]> {
  const { bare, recognized } = await measure();
  const free = 100 * (1 - (movesPerSecond * recognized) / 1e6);
  const most = (budget / movesPerSecond) * 1e6;
  return [
    `Pointer moves handled by ten recognizers: ${Math.round(1e6 / recognized)} moves/s (aim ${movesPerSecond / budget})`,
    `Time that ten recognizers add to a pointer move: ${(recognized - bare).toFixed(1)} µs (aim below ${most.toFixed(1)})`,
    `Frame left free by ten fingers at 240 moves a second: ${free.toFixed(1)} % (aim above ${100 * (1 - budget)})`,
  ];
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
