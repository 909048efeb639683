/*
 * Drives a browser page behind the interface that Electron's main process has for it. `#open`
 * prepares the page and `ready` holds the promise of it, which the methods that touch the page
 * wait for. A navigation begins in `loadURL` or, when the page starts it, in `mayNavigate`;
 * `#follow` then turns the browser's events into Electron's and updates address, title and loading
 * state. Messages from the page arrive through the binding `standInAsk` and go on to `ipcMain`,
 * while `send` carries those to the page.
 */
import { EventEmitter } from 'node:events';
import { readFileSync } from 'node:fs';
import { pathToFileURL } from 'node:url';
import type { WebContents as Real, WebPreferences } from 'electron';
import type { Page } from 'playwright-core';
import { openPage } from './browser.ts';
import { ipcMain } from './ipc.ts';
import { fromBrowser, toBrowser } from './network.ts';
import { type ContentsOfPage, pageNumber, pages } from './pages.ts';
import { preloadModule } from './preload.ts';
import { cancellable, type Only, strict } from './strict.ts';

let lastId = 0;
let lastFrame = 0;

class MainFrame {
  readonly frameTreeNodeId = ++lastFrame;
  readonly parent = null;
  readonly detached = false;
  readonly top = this;
  url = '';

  get origin(): string {
    // An address without `://`, such as `about:blank`, gives the string `null`, as an opaque
    // origin does.
    return /^[a-z-]+:\/\/[^/]*/.exec(this.url)?.[0] ?? 'null';
  }
}

/** A page of the browser with the interface that Electron's main process has for it. */
export class WebContents extends EventEmitter implements ContentsOfPage {
  readonly id = ++lastId;
  readonly mainFrame = new MainFrame();
  readonly partition: string | undefined;
  /**
   * Replaced when a crashed page is opened anew, so read it at each use instead of keeping it.
   */
  ready: Promise<Page>;
  readonly #preferences: WebPreferences;
  #url = '';
  #title = '';
  #isLoading = false;
  #isGone = false;
  #size: PageSize = { width: 1, height: 1, scaleFactor: 1 };
  #hasCrashed = false;
  #zoom = 1;
  /**
   * What the main process asked for, from `loadURL` until the top frame arrives at a page. It
   * tells such a load from one that the page starts itself.
   */
  #loading: string | undefined;
  #firstHeaders: Record<string, string> | undefined;
  #openHandler: (details: { url: string; frameName: string }) => unknown = () => ({ action: 'allow' });

  constructor(preferences: WebPreferences = {}) {
    super();
    this.#preferences = preferences;
    this.partition = preferences.partition;
    // Checked before the page is registered or opened, so refused preferences leave nothing
    // behind. An absent `sandbox` or `contextIsolation` is refused like a false one.
    if (preferences.sandbox !== true || preferences.contextIsolation !== true || preferences.nodeIntegration) {
      throw new Error('A page may reach the computer');
    }
    pages.set(this.id, this);
    this.ready = this.#open();
    // Logs a failed opening and keeps it from being an unhandled rejection; whoever awaits `ready`
    // still gets the error.
    this.ready.catch((error) => console.error('STAND-IN', error));
    // biome-ignore lint/correctness/noConstructorReturn: what has gone must refuse everything
    return strict('WebContents', this);
  }

  /**
   * The size is kept as well as applied, because a page opened after a crash starts from `#size`.
   */
  resize(size: PageSize): void {
    this.#size = size;
    this.ready.then((page) => resizePage(page, size)).catch(() => {});
  }

  isDestroyed(): boolean {
    return this.#isGone;
  }

  /**
   * Resolves once the page has loaded and throws if the navigation fails. The headers and
   * `#loading` are set before `goto`, because the proxy asks for them while the request is under
   * way.
   */
  async loadURL(url: string, { extraHeaders = '' }: { extraHeaders?: string } = {}): Promise<void> {
    // The browser has no use for the page of a process that has gone.
    if (this.#hasCrashed) this.ready = this.#open();
    this.#hasCrashed = false;
    const page = await this.ready;
    // Only the first colon of a line divides name from value, so `X-Time: 10:30` becomes `x-time`
    // with `10:30`. Trimming also removes the `\r` of a line that ended in `\r\n`.
    this.#firstHeaders = Object.fromEntries(
      extraHeaders
        .split('\n')
        .filter(Boolean)
        .map((line) => [line.slice(0, line.indexOf(':')).toLowerCase(), line.slice(line.indexOf(':') + 1).trim()]),
    );
    this.#loading = url;
    this.#begin(url);
    try {
      await page.goto(toBrowser(url), { waitUntil: 'load', timeout: 0 });
    } catch (error) {
      // An error text with `net::ERR_ABORTED` gives the code -3, and other failures give -2. An
      // abort emits no `did-fail-load`, but the promise rejects in both cases.
      const description = /net::(\w+)/.exec(`${error}`)?.[1] ?? 'ERR_FAILED';
      const code = description === 'ERR_ABORTED' ? -3 : -2;
      if (this.#isGone) throw error;
      this.#isLoading = false;
      if (code !== -3) this.emit('did-fail-load', {}, code, description, url, true);
      this.emit('did-stop-loading');
      throw new Error(`${description} (${code}) loading '${url}'`);
    }
  }

  getURL(): string {
    return this.#url;
  }

  getTitle(): string {
    return this.#title;
  }

  isLoadingMainFrame(): boolean {
    return this.#isLoading;
  }

  isCrashed(): boolean {
    return this.#hasCrashed;
  }

  /**
   * Goes through `loadURL`, so it counts as a load by the main process: it emits no
   * `will-navigate`, and it revives a crashed page.
   */
  reload(): void {
    void this.loadURL(this.#url).catch(() => {});
  }

  stop(): void {
    void this.ready.then((page) => page.evaluate(() => window.stop())).catch(() => {});
  }

  /**
   * `structuredClone` throws at the caller for a value that can't be cloned, such as a function.
   * The JSON text then stands as a literal in the script, and `?.` drops the message if the page
   * has no preload to receive it.
   */
  send(channel: string, ...args: unknown[]): void {
    const message = JSON.stringify([channel, pack(structuredClone(args))]);
    this.ready.then((page) => page.evaluate(`window[Symbol.for('stand-in')]?.(${message})`)).catch(() => {});
  }

  async executeJavaScript(script: string): Promise<unknown> {
    const page = await this.ready;
    await page.waitForLoadState();
    return page.evaluate(script);
  }

  focus(): void {
    void this.ready.then((page) => page.bringToFront()).catch(() => {});
    this.emit('focus');
  }

  isFocused(): boolean {
    return false;
  }

  setWindowOpenHandler(handler: (details: { url: string; frameName: string }) => unknown): void {
    this.#openHandler = handler;
  }

  getUserAgent(): string {
    return 'Stand-in';
  }

  getZoomFactor(): number {
    return this.#zoom;
  }

  setZoomFactor(factor: number): void {
    this.#zoom = factor;
  }

  /**
   * The flag is set first, so listeners of `destroyed` already find that the object refuses all
   * but its lasting members.
   */
  close(): void {
    this.#isGone = true;
    pages.delete(this.id);
    void this.ready.then((page) => page.close()).catch(() => {});
    this.emit('destroyed');
  }

  /**
   * Listeners answer synchronously: a `preventDefault` during `emit` stops the navigation and ends
   * the loading state that `#begin` started.
   */
  mayNavigate(url: string): boolean {
    if (this.isLoadedByMain(url)) return true;
    this.#begin(url);
    // `preventDefault` works through `this`, so after the spread it sets the flag on this event.
    const event = { ...cancellable(), url, isMainFrame: true };
    this.emit('will-navigate', event);
    if (!event.defaultPrevented) return true;
    this.#isLoading = false;
    this.emit('did-stop-loading');
    return false;
  }

  /**
   * The hash is left out because a network request doesn't carry it.
   */
  isLoadedByMain(url: string): boolean {
    return this.#loading !== undefined && withoutHash(this.#loading) === withoutHash(url);
  }

  /**
   * Gives the headers out once, so a second request for the same address goes without them.
   */
  takeFirstHeaders(url: string): Record<string, string> | undefined {
    if (!this.isLoadedByMain(url)) return undefined;
    const headers = this.#firstHeaders;
    this.#firstHeaders = undefined;
    return headers;
  }

  /**
   * The header, the binding and the scripts must be in place before `ready` resolves, since init
   * scripts take effect only with the next navigation.
   */
  async #open(): Promise<Page> {
    const page = await openPage(this.partition);
    await resizePage(page, this.#size);
    await page.setExtraHTTPHeaders({ [pageNumber]: `${this.id}` });
    await page.exposeBinding('standInAsk', async ({ frame }, kind: string, channel: string, packed: unknown) => {
      const args = unpack(packed) as unknown[];
      // Here `channel` is the address to open and the first argument the window's name. The
      // handler is told, but its answer is dropped, and the page's `window.open` returns null.
      if (kind === 'open')
        return void this.#openHandler({ url: fromBrowser(channel), frameName: String(args[0] ?? '') });
      // Messages from a frame inside the page get a sender frame with a parent, so handlers can
      // tell them from those of the main frame.
      const inner = { frameTreeNodeId: -1, parent: this.mainFrame, detached: false, url: fromBrowser(frame.url()) };
      const event = { sender: this, senderFrame: frame === page.mainFrame() ? this.mainFrame : inner };
      if (kind === 'send') return void ipcMain.emit(channel, event, ...args);
      return pack(structuredClone(await ipcMain.answer(channel, event, args)));
    });
    await page.addInitScript(
      `window.open = (url = 'about:blank', name = '') => (standInAsk('open', new URL(url, document.baseURI).href, [name]), null);`,
    );
    const { preload, additionalArguments = [] } = this.#preferences;
    if (preload !== undefined) {
      const facts = { platform: process.platform, argv: ['electron', ...additionalArguments], pid: 1000 + this.id };
      // The preload runs in the top frame only, with `process`, `require`, `exports` and `module`
      // as parameters. The line break after its text keeps a closing `//` comment from swallowing
      // the brace.
      await page.addInitScript(
        `if (window === window.top) ((process, require, exports, module) => { ${readFileSync(preload, 'utf8')}
        })(${JSON.stringify(facts)}, (name) => (${preloadModule})(name), {}, {}); //# sourceURL=${pathToFileURL(preload)}`,
      );
    }
    this.#follow(page);
    return page;
  }

  #follow(page: Page): void {
    page.on('framenavigated', (frame) => {
      if (frame !== page.mainFrame() || frame.url() === 'about:blank') return;
      const url = fromBrowser(frame.url());
      // With nothing loading, a change from `page#one` to `page#two` stays within the page. During
      // a load the same address counts as a new navigation.
      const isWithin = !this.#isLoading && withoutHash(url) === withoutHash(this.#url);
      // A navigation that went through `loadURL` or `mayNavigate` has begun already; any other
      // begins here, so that `did-start-navigation` still comes before `did-navigate`.
      if (!isWithin && !this.#isLoading) this.#begin(url);
      this.#url = url;
      this.mainFrame.url = url;
      this.#loading = undefined;
      if (isWithin) this.emit('did-navigate-in-page', {}, url, true);
      else this.emit('did-navigate', {}, url);
    });
    page.on('load', async () => {
      // Fetched before the events, so that `getTitle` is up to date for their listeners.
      this.#title = await page.title().catch(() => '');
      this.#isLoading = false;
      this.emit('page-title-updated', cancellable(), this.#title);
      this.emit('did-finish-load');
      this.emit('did-stop-loading');
    });
    page.on('console', (message) => {
      if (message.type() === 'error') console.warn('PAGE', this.#url, message.text().slice(0, 300));
      this.emit('console-message', { level: message.type(), message: message.text() });
    });
    page.on('pageerror', (error) => console.warn('PAGE', this.#url, error.message));
    page.on('crash', () => {
      // Set before the event, so a listener that calls `reload` at once gets a new page instead of
      // the one closed below.
      this.#hasCrashed = true;
      this.emit('render-process-gone', {}, { reason: 'crashed', exitCode: 1 });
      page.close().catch(() => {});
    });
  }

  #begin(url: string): void {
    this.#isLoading = true;
    this.emit('did-start-navigation', { url, isMainFrame: true, isSameDocument: false });
  }
}

type Own =
  | keyof EventEmitter
  | 'ready'
  | 'partition'
  | 'isLoadedByMain'
  | 'resize'
  | 'mayNavigate'
  | 'takeFirstHeaders'
  | 'mainFrame';
/**
 * Compares names only: a member with a real name but another signature passes.
 */
export type CheckedWebContents = Only<Real, Omit<WebContents, Own>>;

interface PageSize {
  width: number;
  height: number;
  scaleFactor: number;
}

async function resizePage(page: Page, { width, height, scaleFactor }: PageSize): Promise<void> {
  const devTools = await page.context().newCDPSession(page);
  // A width or height of 0 would switch the override off, so an empty size becomes 1.
  await devTools.send('Emulation.setDeviceMetricsOverride', {
    width: Math.max(1, width),
    height: Math.max(1, height),
    deviceScaleFactor: scaleFactor,
    mobile: false,
  });
  // A window over the whole screen is clear where its page draws nothing.
  await devTools.send('Emulation.setDefaultBackgroundColorOverride', { color: { r: 0, g: 0, b: 0, a: 0 } });
}

/**
 * Cuts the hash first and then one closing slash, so `page/#top` and `page` are equal.
 */
function withoutHash(url: string): string {
  return url.split('#', 1)[0]!.replace(/\/$/, '');
}

/** Bytes don't cross the browser's own way of speaking. */
export function pack(value: unknown): unknown {
  if (ArrayBuffer.isView(value)) {
    // Offset and length matter because a view may cover only part of its buffer, as a small
    // `Buffer` from Node's pool does.
    return { $bytes: Buffer.from(value.buffer, value.byteOffset, value.byteLength).toString('base64') };
  }
  if (Array.isArray(value)) return value.map(pack);
  if (value === null || typeof value !== 'object') return value;
  return Object.fromEntries(Object.entries(value).map(([name, part]) => [name, pack(part)]));
}

/**
 * Undoes `pack`, except that every kind of view comes back as a `Uint8Array`.
 */
export function unpack(value: unknown): unknown {
  if (Array.isArray(value)) return value.map(unpack);
  if (value === null || typeof value !== 'object') return value;
  if ('$bytes' in value) return new Uint8Array(Buffer.from(String(value.$bytes), 'base64'));
  return Object.fromEntries(Object.entries(value).map(([name, part]) => [name, unpack(part)]));
}
