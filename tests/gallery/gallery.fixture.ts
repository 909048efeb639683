import { mkdtemp, rm } from 'node:fs/promises';
import { tmpdir } from 'node:os';
import { join } from 'node:path';
import { fileURLToPath } from 'node:url';
import { type Browser, chromium, type Page } from 'playwright-core';
import { build, preview } from 'vite';

const configFile = fileURLToPath(new URL('../../design/gallery/vite.config.mjs', import.meta.url));
const ARGUMENTS = ['no-first-run', 'disable-background-networking', 'disable-component-update', 'disable-sync'];

export interface Gallery {
  /** A page of the gallery in which nothing moves. */
  open(dir: 'ltr' | 'rtl', width?: number): Promise<Page>;
  close(): Promise<void>;
}

/** The built gallery in a real browser. */
export async function startGallery(): Promise<Gallery> {
  const outDir = await mkdtemp(join(tmpdir(), 'gallery-'));
  await build({ configFile, logLevel: 'error', build: { outDir } });
  const server = await preview({ configFile, build: { outDir }, preview: { port: 0, host: '127.0.0.1' } });
  const address = server.httpServer.address();
  if (!address || typeof address === 'string') throw new Error('The gallery is served nowhere');
  const browser: Browser = await chromium.launch({
    executablePath: process.env.TESSARO_BROWSER ?? '/usr/bin/chromium',
    args: ARGUMENTS.map((name) => `--${name}`),
  });
  return {
    open: async (dir, width = 1280) => {
      const page = await browser.newPage({ viewport: { width, height: 900 } });
      await page.goto(`http://127.0.0.1:${address.port}/?dir=${dir}`);
      await page.addStyleTag({
        content: '*, ::before, ::after { animation: none !important; transition: none !important }',
      });
      await page.evaluate(() => document.fonts.ready);
      return page;
    },
    close: async () => {
      await browser.close();
      await server.close();
      await rm(outDir, { recursive: true });
    },
  };
}
