import { rmSync } from 'node:fs';
import { join } from 'node:path';
import type { Browser, BrowserContextOptions, Frame, Page } from 'playwright-core';
import { afterAll, beforeAll, beforeEach, expect, onTestFinished } from 'vitest';
import type { BridgedWindow } from '#bridge';
import { type Cloud, startCloud } from '#platform/cloud';
import { signInAtCloud } from './sign-in-at-cloud.fixture.ts';
import { frameAt, newUserData, openBrowser, signInBefore, startOnScreen } from './suite.fixture.ts';

/** A browser for all tests of a file, and a new cloud for each run of a test, so that no test finds the data of another. */
export class CloudStage {
  cloud!: Cloud;
  browser!: Browser;

  constructor(open: () => Promise<Browser> = openBrowser) {
    beforeAll(async () => {
      this.browser = await open();
    });
    afterAll(() => this.browser?.close());
    beforeEach(async () => {
      this.cloud = await startCloud({ webPages: join(import.meta.dirname, '../build/dev/web') });
      return () => this.cloud.stop();
    });
  }

  /** The suite on a screen, with this cloud's settings. */
  start(
    args: readonly string[] = [],
    userData?: string,
    options?: BrowserContextOptions,
  ): ReturnType<typeof startOnScreen> {
    return startOnScreen(this.browser, [`--settings=${this.cloud.settingsFile}`, ...args], userData, options);
  }

  /** The suite with its launcher: the first teacher has signed in earlier. Without `userData` its folder goes with the test. */
  async startSignedIn(
    args: readonly string[] = [],
    userData?: string,
    options?: BrowserContextOptions,
  ): Promise<Awaited<ReturnType<typeof startOnScreen>> & { launcher: Frame }> {
    const folder = userData ?? newUserData();
    if (!userData) onTestFinished(() => rmSync(folder, { recursive: true, force: true }));
    const teacher = this.cloud.users[0]!;
    signInBefore(folder, teacher.id, 'dev', await signInAtCloud(this.cloud, teacher));
    const run = await this.start(args, folder, options);
    const launcher = await frameAt(run.screen, 'index.html#/');
    await launcher.locator('.MenuContainer.interactive').waitFor();
    return { ...run, launcher };
  }

  /** Signs a teacher in by hand, in the suite's window and then in the system browser. Returns the launcher. */
  async signIn(screen: Page, teacher = this.cloud.users[0]!): Promise<Frame> {
    const signin = await frameAt(screen, '#/signin');
    await signin.getByRole('button', { name: 'Sign in' }).click();
    const login = await frameAt(screen, 'oauth2/authorize');
    await login.getByRole('button', { name: teacher.displayName }).click();
    await expect.poll(() => routes(screen), { timeout: 20_000 }).toEqual(['/']);
    return frameAt(screen, 'index.html#/');
  }

  /** Signs the teacher out from her launcher. */
  async signOut(screen: Page): Promise<void> {
    const menu = await frameAt(screen, '#/');
    await menu.evaluate(() => (window as BridgedWindow).deskhost?.openProfileLink('logout'));
    const logout = await frameAt(screen, 'logout');
    // Her widgets may lie over the browser, and one of them has the keyboard.
    await logout.getByRole('button', { name: 'Sign out' }).evaluate((button: HTMLElement) => button.click());
    await expect.poll(() => routes(screen), { timeout: 20_000 }).toEqual(['/signin']);
  }
}

/** The routes of the suite's windows on the screen, without Annotate, whose window is created in advance. */
export function routes(screen: Page): string[] {
  const pages = screen.frames().filter((frame) => frame.url().includes('index.html#'));
  return pages.map((frame) => frame.url().split('#')[1]!).filter((route) => route !== '/annotate');
}
