import { join } from 'node:path';
import type { Browser, Page } from 'playwright-core';
import { expect } from 'vitest';
import type { SignInStatus } from '#common';

const pages = join(import.meta.dirname, '../../build/dev/dist-deskhost');
const origin = 'http://pages.example';

/** How long React holds back content that has just been waited for. */
export const CONTENT_DELAY = 300;

/** A call of the page's: the operation's name and its arguments. */
export type BridgeCall = readonly [operation: string, ...args: unknown[]];

/** The built sign-in page in its real size. A stand-in for the main process records its calls and sends what a test asks for. */
export class SigninPage {
  readonly page: Page;

  private constructor(page: Page) {
    this.page = page;
  }

  static async open(browser: Browser, language = 'en'): Promise<SigninPage> {
    const page = await browser.newPage({ viewport: { width: 960, height: 448 } });
    await page.route(`${origin}/**`, (route) =>
      route.fulfill({ path: join(pages, new URL(route.request().url()).pathname) }),
    );
    await page.clock.install({ time: 0 });
    await page.clock.pauseAt(1000);
    await page.addInitScript(installRecordingBridge, language);
    await page.goto(`${origin}/index.html#/signin`);
    await page.locator('#loader-background').waitFor();
    return new SigninPage(page);
  }

  /** Lets the overlay's times pass; from then on the clock runs. */
  async start(): Promise<this> {
    await this.page.clock.runFor(50);
    await this.showContent();
    await this.page.clock.runFor(2500 - CONTENT_DELAY);
    await this.page.locator('#loader-background').waitFor({ state: 'detached' });
    await this.page.clock.resume();
    return this;
  }

  /** Waits until the page builds its content, then for React. */
  async showContent(): Promise<void> {
    await expect.poll(() => this.calls()).toContainEqual(['onReadyToShow', 'signin']);
    await this.page.clock.runFor(CONTENT_DELAY);
    await this.page.locator('#signin').waitFor();
  }

  calls(): Promise<readonly BridgeCall[]> {
    return this.page.evaluate(() => (window as unknown as RecordingWindow).calls);
  }

  async forgetCalls(): Promise<void> {
    await this.page.evaluate(() => {
      (window as unknown as RecordingWindow).calls.length = 0;
    });
  }

  /** Files of these names arrive only once the returned function is called. */
  async holdBack(names: RegExp): Promise<() => void> {
    let release = () => {};
    const released = new Promise<void>((resolve) => {
      release = resolve;
    });
    await this.page.route(names, async (route) => {
      await released;
      await route.fallback();
    });
    return () => release();
  }

  /** Sends a sign-in status as the main process does. */
  report(status: SignInStatus): Promise<void> {
    return this.send('useSignInStatusListener', status);
  }

  send(listener: string, msg: string, data: unknown = {}): Promise<void> {
    return this.page.evaluate(
      ({ listener, text }) => {
        for (const hear of (window as unknown as RecordingWindow).listeners[listener] ?? []) hear(text);
      },
      { listener, text: JSON.stringify({ msg, data }) },
    );
  }
}

interface RecordingWindow {
  calls: BridgeCall[];
  listeners: Record<string, Set<(text: string) => void>>;
}

/** Runs in the page before its own scripts. */
function installRecordingBridge(language: string): void {
  const calls: BridgeCall[] = [];
  const listeners: RecordingWindow['listeners'] = {};
  const listen = (name: string) => (hear: (text: string) => void) => {
    listeners[name] ??= new Set();
    listeners[name].add(hear);
    return () => listeners[name]?.delete(hear);
  };
  const record =
    (name: string) =>
    (...args: unknown[]) => {
      calls.push([name, ...args]);
    };
  const own = { getProcessArguments: () => [`--preferred-languages=${language}`], logUtil: {} };
  const deskhost = new Proxy(own, {
    get: (target, name: string) =>
      name in target ? target[name as keyof typeof own] : name.endsWith('Listener') ? listen(name) : record(name),
  });
  const open = (url: string) => calls.push(['window.open', url]);
  Object.assign(window, {
    calls,
    listeners,
    deskhost,
    open,
    qvnTelemetryApiKey: { qvnTelemetryApiMethod: record('telemetry') },
  });
}
