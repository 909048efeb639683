import react from '@vitejs/plugin-react';
import { createServer } from 'vite';
import type { Report } from './measure.ts';
import { inBrowser, median } from './suite.ts';

const rounds = 7;

/**
 * Whether a throw of eight dice still looks smooth: its frames against those of the empty table under the same lamps.
 */
export async function benchDice(report: Report): Promise<void> {
  const server = await createServer({
    configFile: false,
    logLevel: 'error',
    cacheDir: 'build/.vite/dice',
    plugins: [react()],
    server: { host: '127.0.0.1', port: 0, hmr: false, watch: null, fs: { strict: false } },
    optimizeDeps: { entries: ['widgets/dice/bench/index.html'] },
  });
  await server.listen();
  try {
    await inBrowser(async (browser) => {
      const page = await browser.newPage();
      await page.goto(new URL('/widgets/dice/bench/', server.resolvedUrls!.local[0]).href);
      await page.waitForFunction('window.measureFrames');
      const frames = (dice: number) => page.evaluate<number>(`measureFrames(${dice})`);
      // The first throw also loads and prepares everything.
      await frames(8);
      const ratios: number[] = [];
      for (let round = 0; round < rounds; round += 1) ratios.push((await frames(8)) / (await frames(0)));
      report({
        what: 'frames while eight dice fly',
        value: median(ratios),
        unit: "of an empty table's",
        atLeast: 0.8,
      });
    });
  } finally {
    await server.close();
  }
}
