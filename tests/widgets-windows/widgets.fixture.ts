import { join } from 'node:path';
import type { Browser, Frame, Page } from 'playwright-core';
import { expect, onTestFinished } from 'vitest';
import { launchTool } from '../../tools/bench/launch-tool.ts';
import { bundleScript } from '../bundle-script.ts';
import { frameAt, signInBefore, startOnScreen } from '../suite.fixture.ts';
import type {} from './page.ts';

let script: Promise<string> | undefined;

/** The suite with its launcher; the pages of its widgets are plain ones that the test can talk to. */
export async function startWithWidgets(
  browser: Browser,
  userData: string,
  teacher?: string,
  args: readonly string[] = [],
) {
  signInBefore(userData, teacher);
  const run = await startOnScreen(browser, args, userData);
  run.screen.setDefaultTimeout(15_000);
  script ??= bundleScript(join(import.meta.dirname, 'page.ts'));
  const body = await script;
  await run.screen.route(/\/widgets\/(?!splash)[\w-]+\/assets\/[^/]+\.js/, (route) =>
    route.fulfill({ contentType: 'text/javascript', body }),
  );
  let ended: Promise<void> | undefined;
  const end = () => {
    ended ??= run.end();
    return ended;
  };
  onTestFinished(end);
  // The launcher opens by itself at the start.
  await (await frameAt(run.screen, '#/')).locator('.UtilityBelt.open').waitFor();
  return { ...run, end, desk: new WidgetDesk(run.screen) };
}

/** Opens widgets on the screen and finds their windows and pages. */
class WidgetDesk {
  readonly #screen: Page;

  constructor(screen: Page) {
    this.#screen = screen;
  }

  /** Chooses a tool in the launcher. */
  async launch(tool: string): Promise<void> {
    await launchTool(this.#screen, await frameAt(this.#screen, '#/'), tool);
  }

  /** The widgets' pages that have connected with the hub, the oldest first. */
  async pages(type: string, count: number): Promise<Frame[]> {
    const frames = () => this.#screen.frames().filter((frame) => frame.url().includes(`/widgets/${type}/`));
    await expect.poll(() => frames().length).toBe(count);
    for (const frame of frames())
      await frame.waitForFunction(() => window.widget?.sdk.meta.get().readiness === 'ready');
    return frames();
  }

  /** Each window of this title: where it stands, the one in front last. */
  places(title: string): Promise<number[][]> {
    return this.#screen.evaluate((title) => {
      const windows = document.querySelectorAll<HTMLElement>(`section[aria-label="${title}"][aria-hidden="false"]`);
      return [...windows]
        .sort((one, other) => Number(one.style.zIndex) - Number(other.style.zIndex))
        .map(({ style }) => [style.left, style.top, style.width, style.height].map(Number.parseFloat));
    }, title);
  }

  /** The titles of the visible windows, the lowest first. */
  order(): Promise<(string | null)[]> {
    return this.#screen.evaluate(() =>
      [...document.querySelectorAll<HTMLElement>('section[aria-label][aria-hidden="false"]')]
        .sort((one, other) => Number(one.style.zIndex) - Number(other.style.zIndex))
        .map((window) => window.ariaLabel),
    );
  }

  /** The title of the window that has the focus. */
  focused(): Promise<string | null | undefined> {
    return this.#screen.evaluate(() => document.querySelector('section.focused')?.getAttribute('aria-label'));
  }
}
