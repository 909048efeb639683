import { mkdirSync, readFileSync } from 'node:fs';
import { join } from 'node:path';
import { chromium } from 'playwright-core';
import { findBrowser, project } from './setup.mjs';

/** `node tools/app-icons.mjs` draws the icons under which a browser installs the Spinner and the Timer. */
const icons = [
  { file: 'icon-192.png', size: 192 },
  { file: 'icon-512.png', size: 512 },
  // Systems cut these to a shape of their own: only the middle is sure to be seen.
  { file: 'icon-maskable-512.png', size: 512, ground: '#fff' },
];

const browser = await chromium.launch({ executablePath: findBrowser() });
for (const app of ['spinner', 'timer']) {
  const drawing = readFileSync(join(project, app, `public/assets/landingPage/${app}-icon-48.svg`), 'utf8');
  const folder = join(project, app, 'public/icons');
  mkdirSync(folder, { recursive: true });
  for (const { file, size, ground = 'transparent' } of icons) {
    const page = await browser.newPage({ viewport: { width: size, height: size } });
    await page.setContent(
      `<style>body { margin: 0; background: ${ground} } svg { display: block; width: 100vw }</style>${drawing}`,
    );
    await page.screenshot({ path: join(folder, file), omitBackground: true });
    await page.close();
  }
}
await browser.close();
