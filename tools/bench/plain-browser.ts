import { type ChildProcess, spawn } from 'node:child_process';
import { once } from 'node:events';
import { rmSync } from 'node:fs';
import { type BrowserContext, chromium } from 'playwright-core';
import { WebSocket } from 'ws';
import { addressSuggestions } from '../test-browser.ts';
import { newFolder } from './suite.ts';

/**
 * A browser that opens pages as it does for a teacher. In one that Playwright observes, pages don't get the scripts that
 * were compiled at the last visit, and a large page takes twice as long.
 */
export class PlainBrowser {
  readonly #process: ChildProcess;
  readonly #userData: string;
  readonly #host: string;
  readonly #tools: WebSocket;

  private constructor(process: ChildProcess, userData: string, tools: WebSocket) {
    this.#process = process;
    this.#userData = userData;
    this.#tools = tools;
    this.#host = `http://${new URL(tools.url).host}`;
  }

  static async start(args: readonly string[]): Promise<PlainBrowser> {
    const userData = newFolder();
    const own = [
      '--headless',
      '--no-sandbox',
      '--lang=en',
      '--remote-debugging-port=0',
      `--user-data-dir=${userData}`,
      '--no-first-run',
      '--disable-background-networking',
      '--disable-component-update',
      '--disable-sync',
      `--disable-features=${addressSuggestions}`,
    ];
    const browser = spawn(process.env.TESSARO_BROWSER ?? 'chromium', [...own, ...args, 'about:blank'], {
      stdio: ['ignore', 'ignore', 'pipe'],
    });
    let said = '';
    const address = await new Promise<string>((resolve, reject) => {
      browser.stderr.on('data', (text) => {
        said += text;
        const [, address] = /listening on (ws:\S+)\s/.exec(said) ?? [];
        if (address) resolve(address);
      });
      browser.once('exit', () => reject(new Error(`The browser has ended:\n${said}`)));
    });
    const tools = new WebSocket(address);
    await once(tools, 'open');
    return new PlainBrowser(browser, userData, tools);
  }

  /** Lets Playwright prepare something, and then leave the browser. */
  async prepare(work: (context: BrowserContext) => Promise<void>): Promise<void> {
    const browser = await chromium.connectOverCDP(this.#host);
    await work(browser.contexts()[0]!);
    await browser.close();
  }

  /** Opens a tab. Call the returned function to close it. */
  async open(page: string): Promise<() => Promise<unknown>> {
    const answer = await fetch(`${this.#host}/json/new?${encodeURIComponent(page)}`, { method: 'PUT' });
    const { id } = (await answer.json()) as { id: string };
    // Each answer is read, since the browser has only few connections.
    return async () => (await fetch(`${this.#host}/json/close/${id}`)).text();
  }

  /** Milliseconds that the browser's pages have worked, by process. */
  async work(): Promise<Map<number, number>> {
    this.#tools.send(JSON.stringify({ id: 1, method: 'SystemInfo.getProcessInfo' }));
    const [answer] = await once(this.#tools, 'message');
    const { processInfo } = JSON.parse(String(answer)).result as {
      processInfo: { type: string; id: number; cpuTime: number }[];
    };
    const pages = processInfo.filter(({ type }) => type === 'renderer');
    return new Map(pages.map(({ id, cpuTime }) => [id, 1000 * cpuTime]));
  }

  async stop(): Promise<void> {
    const ended = once(this.#process, 'exit');
    this.#tools.send(JSON.stringify({ id: 2, method: 'Browser.close' }));
    await ended;
    rmSync(this.#userData, { recursive: true, force: true, maxRetries: 10 });
  }
}
