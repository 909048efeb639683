import { chromium } from 'playwright-core';
import { expect, test } from 'vitest';
import { disabledByPlaywright } from './test-browser.ts';

test('the list of browser features that Playwright disables matches its installed version', async () => {
  const browser = await chromium.launch({ executablePath: process.env.TESSARO_BROWSER });
  const { commandLine } = await (await browser.newBrowserCDPSession()).send('SystemInfo.getInfo');
  await browser.close();
  const [, features] = /--disable-features=(\S+)/.exec(commandLine)!;
  expect(disabledByPlaywright.toSorted()).toEqual(features!.split(',').toSorted());
});
