import { expect, test } from 'vitest';
import type { DesktopState } from '../desktop/desktop-state.ts';
import type { VirtualWindow } from '../desktop/window.ts';
import { createTestShell } from '../test-shell.ts';
import { SystemBrowser } from './system-browser.ts';

test('the system browser keeps only the newest 50 addresses of a page in its history', async () => {
  const shell = createTestShell();
  const window = shell.windows.create({}) as VirtualWindow;
  const browser = new SystemBrowser({ displays: shell.displays } as DesktopState, () => window);
  browser.open('https://board.example/');
  await expect.poll(() => window.page.isLoading()).toBe(false);
  const page = shell.simulate.page(window.page);
  for (let step = 1; step <= 20_000; step += 1) page.report({ type: 'url', url: `https://board.example/${step}` });
  let back = 0;
  while (browser.canGoBack(window)) {
    browser.goBack(window);
    await expect.poll(() => window.page.isLoading()).toBe(false);
    back += 1;
  }
  expect(back).toBe(49);
  expect(window.page.url()).toBe('https://board.example/19951');
});

test("the browser window closes when its page opens an app, but not when a page can't be loaded", async () => {
  const shell = createTestShell();
  const window = shell.windows.create({}) as VirtualWindow;
  new SystemBrowser({ displays: shell.displays } as DesktopState, () => window).open('https://login.example/');
  window.page.failLoad('https://login.example/next', -105, 'ERR_NAME_NOT_RESOLVED');
  expect(window.destroyed).toBe(false);
  window.page.failLoad('tessaro://token', -3, 'ERR_ABORTED');
  expect(window.destroyed).toBe(true);
});
