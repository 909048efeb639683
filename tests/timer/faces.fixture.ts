import type { Page } from 'playwright-core';
import { MicroAppPages } from '../micro-app.fixture.ts';

interface StoredTime {
  hours: number;
  minutes: number;
  seconds: number;
}

/** Globals of the page that shows the faces. */
type Timers = {
  state: { timerTime: StoredTime };
  openDrawer(): void;
  closeDrawer(): void;
  applySettingChange(changes: object): void;
}[];

/** Single faces of the Timer in a real browser. */
export class Faces {
  readonly #pages: MicroAppPages;

  private constructor(pages: MicroAppPages) {
    this.#pages = pages;
  }

  static async start(): Promise<Faces> {
    return new Faces(await MicroAppPages.start('timer'));
  }

  async open(settings: object, locale = 'en'): Promise<Face> {
    const query = new URLSearchParams({ settings: JSON.stringify(settings), locale });
    const page = await this.#pages.open(`/faces.html?${query}`, {
      viewport: { width: 800, height: 600 },
      hasTouch: true,
    });
    await page.locator('.timer-face > *').first().waitFor();
    return new Face(page);
  }

  stop(): Promise<void> {
    return this.#pages.stop();
  }
}

export class Face {
  readonly page: Page;

  constructor(page: Page) {
    this.page = page;
  }

  /** The accessible name of the control with this id. */
  async name(id: string): Promise<string | null> {
    return this.page.locator(`[id="${id}"]`).getAttribute('aria-label', { timeout: 1000 });
  }

  focused(): Promise<string> {
    return this.page.evaluate(() => document.activeElement!.id);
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
