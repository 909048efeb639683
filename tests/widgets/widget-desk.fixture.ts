import { mkdtempSync, rmSync } from 'node:fs';
import { tmpdir } from 'node:os';
import { join } from 'node:path';
import type { Browser, BrowserContext, Page } from 'playwright-core';
import { Hands } from '../gestures/input.fixture.ts';
import type {} from '../hub/page.ts';
import { RunningHub } from '../hub/running-hub.ts';
import { openBrowser } from '../suite.fixture.ts';

const build = join(import.meta.dirname, '../../build/dev');

/** The built widgets in a real browser, on a real hub that runs without a desktop. */
export class WidgetDesk {
  readonly #browser: Browser;
  readonly #folder = mkdtempSync(join(tmpdir(), 'tessaro-widgets-'));
  #hub: RunningHub | undefined;
  #context!: BrowserContext;
  #presenter!: Page;

  private constructor(browser: Browser) {
    this.#browser = browser;
  }

  /** The browser starts with some more flags. */
  static async open(...flags: readonly string[]): Promise<WidgetDesk> {
    return new WidgetDesk(await openBrowser(...flags));
  }

  /** Restarts the browser's graphics process, as a driver or a waking notebook does. */
  async restartGraphics(): Promise<void> {
    const protocol = await this.#browser.newBrowserCDPSession();
    await protocol.send('Browser.crashGpuProcess');
    await protocol.detach();
  }

  /** Starts the hub for a teacher, who finds what the hub has kept of earlier starts. */
  async signIn(user: string): Promise<void> {
    await this.#stopHub();
    this.#hub = await RunningHub.start({ folder: this.#folder, user, build });
    this.#context = await this.#browser.newContext({ viewport: { width: 1280, height: 720 }, hasTouch: true });
    this.#presenter = await this.#context.newPage();
    await this.#presenter.goto(this.#hub.address);
    await this.#presenter.evaluate(() => window.hub.presenter.initialize());
  }

  /** A widget's own page, as the launcher opens it. */
  async openWidget(type: string, launchInput: 'pointer' | 'keyboard' = 'pointer'): Promise<Hands> {
    const page = await this.#openPage(type, `widgets/${type}/index.html?launchInput=${launchInput}`);
    return new Hands(page, await this.#context.newCDPSession(page));
  }

  /** The same without its scene, which software draws slowly: for what stands around it. */
  async openWithoutScene(type: string): Promise<Page> {
    const scene = /assets\/(coin-canvas|dice-roller)/;
    await this.#context.route(scene, (route) => route.abort());
    const { page } = await this.openWidget(type);
    await page.locator('.scene-missing').waitFor();
    await this.#context.unroute(scene);
    return page;
  }

  /** Another page that shares a channel with widgets of this type. */
  async openPeer<State extends object>(
    type: string,
    channel: string,
    kind: { scope?: string; persist: boolean } = { scope: 'session', persist: false },
  ): Promise<Peer<State>> {
    const page = await this.#openPage(type, 'widget?');
    await page.evaluate((options) => window.hub.startWidget({ ...options, defaultState: undefined }), {
      channel,
      ...kind,
    });
    return new Peer(page);
  }

  /** Closes every widget. */
  async clear(): Promise<void> {
    await this.#presenter.evaluate(() => window.hub.presenter.widgets.removeAll());
    for (const page of this.#context.pages()) if (page !== this.#presenter) await page.close();
  }

  async close(): Promise<void> {
    await this.#stopHub();
    await this.#browser.close();
    rmSync(this.#folder, { recursive: true });
  }

  async #openPage(type: string, path: string): Promise<Page> {
    const id = await this.#presenter.evaluate((type) => window.hub.presenter.widgets.addOfType(type), type);
    const page = await this.#context.newPage();
    await page.goto(`${this.#hub!.address}${path}&channel=${id}`);
    return page;
  }

  async #stopHub(): Promise<void> {
    if (!this.#hub) return;
    await this.#context.close();
    await this.#hub.stop();
    this.#hub = undefined;
  }
}

/** Another page on the same channel. */
export class Peer<State extends object> {
  readonly #page: Page;

  constructor(page: Page) {
    this.#page = page;
  }

  state(): Promise<State> {
    return this.#page.evaluate(() => window.hub.widget.store.getState() as unknown) as Promise<State>;
  }

  /** Changes the language of all widgets. */
  async speak(locale: string): Promise<void> {
    await this.#page.evaluate((locale) => window.hub.widget.sdk.messaging.invoke('test.set-locale', locale), locale);
  }

  tell(state: State): Promise<void> {
    return this.#page.evaluate((state) => window.hub.widget.store.setState(state), state as object);
  }
}

/** A key of the keyboard, or one of a remote control: such a key is sent to the window, not to what has the focus. */
export async function press({ page }: Hands, key: string, device: 'keyboard' | 'remote control'): Promise<void> {
  if (device === 'keyboard') await page.keyboard.press(key);
  else await page.evaluate((key) => void window.dispatchEvent(new KeyboardEvent('keydown', { key })), key);
}
