import { mkdtempSync, rmSync } from 'node:fs';
import { tmpdir } from 'node:os';
import { join } from 'node:path';
import type { Browser, Page } from 'playwright-core';
import { build, type PreviewServer, preview } from 'vite';
import { openBrowser } from '../suite.fixture.ts';

interface StoredTime {
  hours: number;
  minutes: number;
  seconds: number;
}

/** What the page of the faces puts on its window. */
type Timers = {
  state: { timerTime: StoredTime };
  openDrawer(): void;
  closeDrawer(): void;
  applySettingChange(changes: object): void;
}[];

/** Single faces of the Timer in a real browser. */
export class Faces {
  readonly #server: PreviewServer;
  readonly #browser: Browser;
  readonly #folder: string;

  private constructor(server: PreviewServer, browser: Browser, folder: string) {
    this.#server = server;
    this.#browser = browser;
    this.#folder = folder;
  }

  static async start(): Promise<Faces> {
    const folder = mkdtempSync(join(tmpdir(), 'timer-'));
    const common = {
      configFile: join(import.meta.dirname, '../../timer/demo/vite.config.mjs'),
      logLevel: 'error',
    } as const;
    await build({ ...common, build: { outDir: folder, emptyOutDir: true, minify: false } });
    const server = await preview({ ...common, build: { outDir: folder }, preview: { host: '127.0.0.1', port: 0 } });
    return new Faces(server, await openBrowser(), folder);
  }

  async open(settings: object, locale = 'en'): Promise<Face> {
    const context = await this.#browser.newContext({ viewport: { width: 800, height: 600 }, hasTouch: true });
    const page = await context.newPage();
    const query = new URLSearchParams({ settings: JSON.stringify(settings), locale });
    await page.goto(new URL(`/faces.html?${query}`, this.#server.resolvedUrls!.local[0]).href);
    await page.locator('.timer-face > *').first().waitFor();
    return new Face(page);
  }

  async stop(): Promise<void> {
    await this.#browser.close();
    await this.#server.close();
    rmSync(this.#folder, { recursive: true });
  }
}

export class Face {
  readonly page: Page;

  constructor(page: Page) {
    this.page = page;
  }

  /** What a screen reader calls the control with an id. */
  async name(id: string): Promise<string | null> {
    return this.page.locator(`[id="${id}"]`).getAttribute('aria-label', { timeout: 1000 });
  }

  focused(): Promise<string> {
    return this.page.evaluate(() => document.activeElement!.id);
  }

  /** Waits for an announcement, however short it stands there. */
  hear(text: string): Promise<void> {
    return this.page.evaluate(
      (wanted) =>
        new Promise<void>((resolve) => {
          const look = () => document.body.textContent!.includes(wanted) && resolve();
          new MutationObserver(look).observe(document.body, { subtree: true, childList: true, characterData: true });
        }),
      text,
    );
  }

  /** The set time that the window keeps: "0:05:00". */
  async kept(): Promise<string> {
    const { hours, minutes, seconds } = await this.#tell(([timer]) => timer!.state.timerTime);
    return [hours, `${minutes}`.padStart(2, '0'), `${seconds}`.padStart(2, '0')].join(':');
  }

  openDrawer = () => this.#tell(([timer]) => timer!.openDrawer());
  closeDrawer = () => this.#tell(([timer]) => timer!.closeDrawer());

  async #tell<Answer>(act: (timers: Timers) => Answer): Promise<Answer> {
    const timers = await this.page.evaluateHandle(() => (window as unknown as { timers: Timers }).timers);
    return timers.evaluate(act) as Promise<Answer>;
  }
}
