/*
 * Starts the suite in a browser, launches each of two widgets from the launcher and walks through
 * its focus with Tab. Each run has its own user data, with the sign-in written before the start.
 */
import type { Browser } from 'playwright-core';
import { afterAll, beforeAll, expect, test } from 'vitest';
import { launchTool } from '../../tools/bench/launch-tool.ts';
import { frameAt, newUserData, openBrowser, signInBefore, startOnScreen } from '../suite.fixture.ts';

let browser: Browser;
beforeAll(async () => {
  browser = await openBrowser();
});
afterAll(() => browser?.close());

test.each(['Spotlight', 'Revealer'])('%s: Tab moves through the canvas and both buttons', async (tool) => {
  const userData = newUserData();
  signInBefore(userData);
  const { screen, end } = await startOnScreen(browser, [], userData);
  const launcher = await frameAt(screen, '#/');
  await launcher.locator('.UtilityBelt.open').waitFor();
  await launchTool(screen, launcher, tool);
  const page = await frameAt(screen, `/widgets/${tool.toLowerCase()}/index.html`);
  await page.locator('canvas').waitFor();
  // Tab acts on the page that has the focus, so the count may only begin once the widget has it.
  await expect.poll(() => page.evaluate(() => document.hasFocus())).toBe(true);
  const focused = () =>
    page.evaluate(() => document.activeElement?.localName + (document.activeElement?.ariaLabel ?? ''));
  const way: string[] = [];
  // Six presses go round twice: three different stops, then the same three in the same order.
  for (let press = 0; press < 6; press += 1) {
    await screen.keyboard.press('Tab');
    way.push(await focused());
  }
  expect(new Set(way.slice(0, 3)).size).toBe(3);
  expect(way.slice(3)).toEqual(way.slice(0, 3));
  expect(way.some((stop) => stop.startsWith('canvas'))).toBe(true);
  await end();
});
