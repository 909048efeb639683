import { mkdirSync, writeFileSync } from 'node:fs';
import { dirname, join } from 'node:path';
import { chromium } from 'playwright-core';
import { createServer } from 'vite';
import { findBrowser, project } from './setup.mjs';

/**
 * Makes the coins and the die of the widgets in a browser, whose canvas strikes them: `node tools/models.mjs`. A word
 * after it makes only those with the word in their path.
 */
const [wanted = ''] = process.argv.slice(2);
const server = await createServer({
  configFile: false,
  root: project,
  cacheDir: join(project, 'build/.vite/models'),
  logLevel: 'error',
  server: { host: '127.0.0.1', port: 0, hmr: false, watch: null, fs: { strict: false } },
  optimizeDeps: { entries: ['tools/models/index.html'] },
});
await server.listen();
const browser = await chromium.launch({ executablePath: findBrowser() });
try {
  const page = await browser.newPage();
  page.on('pageerror', (error) => console.error(error));
  await page.goto(new URL('/tools/models/', server.resolvedUrls.local[0]).href);
  await page.waitForFunction('window.makeModel');
  for (const path of await page.evaluate('modelPaths')) {
    if (!path.includes(wanted)) continue;
    const file = join(project, 'widgets', path);
    const model = Buffer.from(await page.evaluate((path) => window.makeModel(path), path), 'base64');
    mkdirSync(dirname(file), { recursive: true });
    writeFileSync(file, model);
    console.log(`${path}: ${Math.round(model.length / 1024)} KB`);
  }
} finally {
  await browser.close();
  await server.close();
}
