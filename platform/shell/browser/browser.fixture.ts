import { mkdirSync, mkdtempSync, rmSync, writeFileSync } from 'node:fs';
import { tmpdir } from 'node:os';
import { dirname, join } from 'node:path';
import type { Browser, Frame, Page } from 'playwright-core';
import { build } from 'vite';
import type { View } from '#platform/shell';
import { assetNames, scriptNames } from '#platform/shell/wire';
import { launchBrowser } from '../../../tools/test-browser.ts';
import type { BrowserShellOptions } from './options.ts';
import type { BrowserShell } from './shell.ts';
import { createTestShell } from './test-shell.ts';

/** A minimal bridge for test pages: it exposes the host itself as `bridge`. */
const bridge = `var ${scriptNames.bridge} = { installBridge: (host) => host.expose('bridge', {
  args: host.args, call: host.call, listen: host.listen, send: host.send }) };`;

/** The desktop with its screen in a real browser. */
export interface OnScreen {
  shell: BrowserShell;
  browser: Browser;
  screen: Page;
  /** The path of one of the files, and of the bridge script for pages that need one. */
  file(path: string): string;
  bridge: string;
  /** The document of a view, once it has loaded. */
  frameOf(view: View): Promise<Frame>;
  end(): Promise<void>;
}

const size = { width: 1280, height: 800 };

/** `files` are the suite's pages by their path. */
export async function openOnScreen(
  files: Readonly<Record<string, string>>,
  options: BrowserShellOptions = {},
  launch = launchBrowser,
): Promise<OnScreen> {
  const folder = mkdtempSync(join(tmpdir(), 'tessaro-browser-'));
  const file = (path: string) => join(folder, 'pages', path);
  for (const [path, text] of Object.entries(files)) {
    mkdirSync(dirname(file(path)), { recursive: true });
    writeFileSync(file(path), text);
  }
  writeFileSync(join(folder, 'bridge.js'), bridge);
  await buildAssets(join(folder, 'assets'));
  const shell = createTestShell({
    assets: join(folder, 'assets'),
    pages: [join(folder, 'pages')],
    // The same size as the browser's page: Playwright misses what it clicks when the desktop is scaled down.
    displays: [size],
    ...options,
  });
  // A test may close its last window and go on.
  shell.application.on('window-all-closed', () => {});
  await shell.application.whenReady();
  const browser = await launch('--disable-quic', '--auto-accept-this-tab-capture');
  const context = await browser.newContext({ viewport: size });
  const screen = await context.newPage();
  await screen.goto(shell.address());
  await screen.waitForSelector('.display');
  return {
    shell,
    browser,
    screen,
    file,
    bridge: join(folder, 'bridge.js'),
    async frameOf(view) {
      if (view.isLoading()) await new Promise<void>((resolve) => view.once('load-finished', () => resolve()));
      const frame = await (await screen.$(`iframe[name*='"id":${view.id},']`))?.contentFrame();
      if (!frame) throw new Error(`No frame shows view ${view.id}`);
      return frame;
    },
    async end() {
      await browser.close();
      await shell.close();
      rmSync(folder, { recursive: true, force: true });
    },
  };
}

/** Builds the files that the shell serves. */
async function buildAssets(outDir: string): Promise<void> {
  const common = { configFile: false, logLevel: 'warn' } as const;
  const screen = join(import.meta.dirname, '..', 'screen');
  const script = (entry: string, name: string, file: string) =>
    build({
      ...common,
      build: { outDir, emptyOutDir: false, lib: { entry, name, formats: ['iife'], fileName: () => file } },
    });
  await Promise.all([
    build({
      ...common,
      root: screen,
      base: './',
      build: { outDir: join(outDir, assetNames.screen), emptyOutDir: true },
    }),
    script(join(import.meta.dirname, '..', 'page', 'index.ts'), scriptNames.runtime, assetNames.runtime),
    script(join(import.meta.dirname, 'proxy', 'page', 'index.ts'), scriptNames.proxy, assetNames.proxy),
    script(join(import.meta.dirname, 'proxy', 'worker', 'index.ts'), scriptNames.worker, assetNames.worker),
  ]);
}
