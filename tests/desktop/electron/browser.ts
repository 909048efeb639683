import { spawn } from 'node:child_process';
import { existsSync, mkdtempSync, readFileSync, rmSync } from 'node:fs';
import { tmpdir } from 'node:os';
import { join } from 'node:path';
import { setTimeout as wait } from 'node:timers/promises';
import { type BrowserContext, type CDPSession, chromium, type Page } from 'playwright-core';
import { proxyPort } from './network.ts';

/** The installed Chromium, whose windows are those of the stand-in. The test that runs it drives the same browser. */
const profile = mkdtempSync(join(tmpdir(), 'tessaro-windows-'));
const child = spawn(
  process.env.TESSARO_BROWSER!,
  [
    '--headless=new',
    '--remote-debugging-port=0',
    `--user-data-dir=${profile}`,
    `--proxy-server=http://127.0.0.1:${await proxyPort}`,
    '--proxy-bypass-list=<-loopback>',
    '--no-first-run',
    '--disable-background-networking',
    '--disable-component-update',
    '--disable-sync',
    '--disable-quic',
    '--disable-features=LocalNetworkAccessChecks',
    '--use-fake-device-for-media-stream',
    ...(process.getuid?.() === 0 ? ['--no-sandbox'] : []),
    'about:blank',
  ],
  { stdio: 'ignore' },
);
const exited = new Promise((resolve) => child.once('exit', resolve));

export const endpoint = `http://127.0.0.1:${await readPort()}`;
const browser = await chromium.connectOverCDP(endpoint);
const [defaultContext] = browser.contexts();
const devTools: CDPSession = await browser.newBrowserCDPSession();
const contexts = new Map<string, Promise<BrowserContext>>();

export async function closeBrowser(): Promise<void> {
  await browser.close().catch(() => {});
  child.kill('SIGKILL');
  await exited;
  rmSync(profile, { recursive: true, force: true });
}

/** Each cookie store is a context of its own. */
export function contextOf(partition: string | undefined): Promise<BrowserContext> {
  if (partition === undefined) return Promise.resolve(defaultContext!);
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
    await devTools.send('Target.createTarget', { url: 'about:blank', newWindow: true });
    return next;
  });
  opening = opened.catch(() => {});
  return opened;
}

async function readPort(): Promise<string> {
  const file = join(profile, 'DevToolsActivePort');
  for (;;) {
    const [port] = existsSync(file) ? readFileSync(file, 'utf8').split('\n') : [];
    if (port) return port;
    if (child.exitCode !== null) throw new Error(`The browser ended with ${child.exitCode}`);
    await wait(20);
  }
}
