import type { Browser } from 'playwright-core';
import { afterAll, beforeAll } from 'vitest';
import { type Cloud, startCloud } from '#platform/cloud';
import { openBrowser, startOnScreen } from './suite.fixture.ts';

/** A cloud and a browser for the tests of one file, there from the first test to the last. */
export class CloudStage {
  cloud!: Cloud;
  browser!: Browser;

  constructor() {
    beforeAll(async () => {
      [this.cloud, this.browser] = await Promise.all([startCloud(), openBrowser()]);
    });
    afterAll(async () => {
      await this.browser?.close();
      await this.cloud?.stop();
    });
  }

  /** The suite on a screen, with this cloud's settings. */
  start(args: readonly string[] = [], userData?: string): ReturnType<typeof startOnScreen> {
    return startOnScreen(this.browser, [`--settings=${this.cloud.settingsFile}`, ...args], userData);
  }
}
