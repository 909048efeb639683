import { MicroAppPages, OpenMicroApp, withSettings } from '../micro-app.fixture.ts';

/** Timers in a real browser, each with a window and settings of its own. */
export class Timers {
  readonly #pages: MicroAppPages;

  private constructor(pages: MicroAppPages) {
    this.#pages = pages;
  }

  static async start(): Promise<Timers> {
    return new Timers(await MicroAppPages.start('timer'));
  }

  /** As large as the suite opens its window. */
  async open({ settings = {}, query = '', width = 500, height = 510 } = {}): Promise<OpenTimer> {
    const page = await this.#pages.open(
      `/demo/${query}`,
      { viewport: { width, height } },
      withSettings('timer', settings),
    );
    return new OpenTimer(page, 'Timer').started();
  }

  stop(): Promise<void> {
    return this.#pages.stop();
  }
}

export class OpenTimer extends OpenMicroApp {
  /** Presses keys one by one, and returns what had the focus after each. */
  async walk(...keys: string[]): Promise<string[]> {
    const ways: string[] = [];
    for (const key of keys) {
      await this.press(key);
      ways.push(await this.focused());
    }
    return ways;
  }

  focus(id: string): Promise<void> {
    return this.frame.locator(`[id="${id}"]`).focus();
  }
}
