import { type ChildProcess, spawn } from 'node:child_process';
import { existsSync, mkdtempSync, readFileSync, rmSync } from 'node:fs';
import { tmpdir } from 'node:os';
import { join } from 'node:path';
import { setTimeout as wait } from 'node:timers/promises';
import { type Browser, type BrowserContext, type CDPSession, chromium, type Page } from 'playwright-core';
import { addressSuggestions, headlessBrowser } from '../../../tools/test-browser.ts';
import { proxyPort } from './network.ts';

interface Running {
  endpoint: string;
  browser: Browser;
  devTools: CDPSession;
  close(): Promise<void>;
}

let running: Promise<Running> | undefined;
const contexts = new Map<string, Promise<BrowserContext>>();

/**
 * Returns the installed Chromium, whose windows are those of the stand-in. The test drives the same browser. It starts with the
 * first window, so a second start of the suite, which opens none, needs no browser.
 */
function run(): Promise<Running> {
  running ??= launch();
  return running;
}

export const endpoint = async () => (await run()).endpoint;

export async function closeBrowser(): Promise<void> {
  await (await running)?.close();
}

async function launch(): Promise<Running> {
  const profile = mkdtempSync(join(tmpdir(), 'tessaro-windows-'));
  const child = spawn(
    headlessBrowser(),
    [
      '--headless',
      '--remote-debugging-port=0',
      // The pipe stays unused. The browser ends when it closes, and so never outlives this process.
      '--remote-debugging-pipe',
      `--user-data-dir=${profile}`,
      `--proxy-server=http://127.0.0.1:${await proxyPort}`,
      '--proxy-bypass-list=<-loopback>',
      '--no-first-run',
      '--disable-background-networking',
      '--disable-component-update',
      '--disable-sync',
      '--disable-quic',
      `--disable-features=${['LocalNetworkAccessChecks', ...addressSuggestions].join()}`,
      '--use-fake-device-for-media-stream',
      ...(process.getuid?.() === 0 ? ['--no-sandbox'] : []),
      'about:blank',
    ],
    { stdio: ['ignore', 'ignore', 'ignore', 'pipe', 'pipe'] },
  );
  const exited = new Promise((resolve) => child.once('exit', resolve));
  const address = `http://127.0.0.1:${await readPort(profile, child)}`;
  const browser = await chromium.connectOverCDP(address);
  return {
    endpoint: address,
    browser,
    devTools: await browser.newBrowserCDPSession(),
    async close() {
      await browser.close().catch(() => {});
      child.kill('SIGKILL');
      await exited;
      rmSync(profile, { recursive: true, force: true, maxRetries: 5 });
    },
  };
}

/** Each Electron session has a browser context of its own. */
export async function contextOf(partition: string | undefined): Promise<BrowserContext> {
  const { browser } = await run();
  if (partition === undefined) return browser.contexts()[0]!;
  const context = contexts.get(partition) ?? browser.newContext();
  contexts.set(partition, context);
  return context;
}

let opening: Promise<unknown> = Promise.resolve();

/** A page in a window of its own: a tab behind another one draws one frame a second. */
export function openPage(partition: string | undefined): Promise<Page> {
  const opened = opening.then(async () => {
    const context = await contextOf(partition);
    if (partition !== undefined) return context.newPage();
    const next = context.waitForEvent('page');
    await (await run()).devTools.send('Target.createTarget', { url: 'about:blank', newWindow: true });
    return next;
  });
  opening = opened.catch(() => {});
  return opened;
}

async function readPort(profile: string, child: ChildProcess): Promise<string> {
  const file = join(profile, 'DevToolsActivePort');
  for (;;) {
    const [port] = existsSync(file) ? readFileSync(file, 'utf8').split('\n') : [];
    if (port) return port;
    if (child.exitCode !== null) throw new Error(`The browser ended with ${child.exitCode}`);
    await wait(20);
  }
}
