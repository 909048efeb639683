import { join } from 'node:path';
import type { Page } from 'playwright-core';
import { preview } from 'vite';
import { launchBrowser } from '../../tools/test-browser.ts';

const project = join(import.meta.dirname, '../..');
const configFile = join(project, 'design/gallery/vite.config.mjs');

export interface Gallery {
  /** A page of the gallery in which nothing moves: whole, or `only` the sections that a test needs. `path`: another page beside it. */
  open(dir: 'ltr' | 'rtl', settings?: { only?: string; width?: number; path?: string }): Promise<Page>;
  close(): Promise<void>;
}

/** The gallery of the development build in a real browser. */
export async function startGallery(): Promise<Gallery> {
  const build = { outDir: join(project, 'build/dev/gallery') };
  const server = await preview({ configFile, build, preview: { port: 0, host: '127.0.0.1' } });
  const address = server.httpServer.address();
  if (!address || typeof address === 'string') throw new Error('The gallery is served nowhere');
  const browser = await launchBrowser();
  // Its pages share what the browser has compiled.
  const context = await browser.newContext();
  return {
    open: async (dir, { only, width = 1280, path = '' } = {}) => {
      const page = await context.newPage();
      await page.setViewportSize({ width, height: 900 });
      await page.goto(`http://127.0.0.1:${address.port}/${path}?dir=${dir}${only ? `&only=${only}` : ''}`);
      await page.addStyleTag({
        content: '*, ::before, ::after { animation: none !important; transition: none !important }',
      });
      await page.evaluate(() => document.fonts.ready);
      return page;
    },
    close: async () => {
      await browser.close();
      await server.close();
    },
  };
}
