import type { Page } from 'playwright-core';
import { expect, vi } from 'vitest';
import { URL_SCHEME } from '#common';
import { CloudStage } from '../cloud.fixture.ts';
import { RunningDesktop } from './desktop.fixture.ts';

/** A cloud for the suite over the teacher's desktop, and a browser of her own, in which she signs in. */
export class DesktopStage extends CloudStage {
  startDesktop(...args: readonly string[]): Promise<RunningDesktop> {
    return RunningDesktop.start([`--settings=${this.cloud.settingsFile}`, ...args]);
  }

  /** Asks for something that opens the teacher's own browser, presses a button there, and hands the resulting address to the suite. */
  async throughBrowser(desktop: RunningDesktop, ask: () => Promise<unknown>, button: string): Promise<void> {
    const before = (await desktop.do('state')).opened.length;
    await ask();
    await expect.poll(async () => (await desktop.do('state')).opened.length).toBeGreaterThan(before);
    const page = await this.browser.newPage();
    const handedOver = new Promise<string>((resolve) => {
      page.on('response', (response) => {
        const { location = '' } = response.headers();
        if (location.startsWith(`${URL_SCHEME}:`)) resolve(location);
      });
    });
    await page.goto((await desktop.do('state')).opened.at(-1)!);
    await page.getByRole('button', { name: button }).click();
    await desktop.open(await handedOver);
    await page.close();
  }

  async signInOn(desktop: RunningDesktop, teacher = this.cloud.users[0]!): Promise<Page> {
    const signin = await desktop.page('#/signin');
    const ask = () => signin.getByRole('button', { name: 'Sign in' }).click();
    await this.throughBrowser(desktop, ask, teacher.displayName);
    await expect.poll(() => routes(desktop)).toEqual(['/']);
    return desktop.page('index.html#/');
  }
}

/** The routes of the suite's own windows, without Annotate's, which is created in advance. */
export const routes = async (desktop: RunningDesktop) =>
  (await desktop.do('state')).windows
    .map(({ url }) => url.split('#')[1])
    .filter((route) => route && route !== '/annotate');

/** Opens the bar where it is closed, and chooses a tool there. A window that still takes the focus closes the bar once more. */
export async function launch(desktop: RunningDesktop, menu: Page, tool: string): Promise<void> {
  const bar = menu.locator('.UtilityBelt.open');
  const choose = async () => {
    if (!(await bar.isVisible())) await desktop.do('clickTray');
    await bar.waitFor({ timeout: 3000 });
    if (!(await menu.locator(`#${tool}`).isVisible())) await menu.locator('#AppApps').click({ timeout: 3000 });
    await menu.locator(`#${tool}`).click({ timeout: 3000 });
  };
  await vi.waitFor(choose, { timeout: 40_000, interval: 100 });
  await bar.waitFor({ state: 'hidden' });
}
