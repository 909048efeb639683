import { mkdtempSync } from 'node:fs';
import { tmpdir } from 'node:os';
import { join } from 'node:path';
import type { BrowserShellOptions } from './options.ts';
import { type BrowserShell, createBrowserShell } from './shell.ts';

/**
 * Creates the real desktop without a screen, for tests of code that uses it:
 *
 *     const desktop = createTestShell({ platform: 'darwin' });
 *     installShell(desktop);
 *     const page = desktop.simulate.page(window.page); // loads by itself; page.heard, page.send(…), await page.call(…)
 *     desktop.simulate.answer('save-dialog', () => ({ folder: '/tmp', name: 'picture.png' }));
 *
 * Each has a new user-data folder, one display of 1920 by 1080 pixels, and logs only errors. Quitting doesn't end the
 * process.
 */
export function createTestShell(options: BrowserShellOptions = {}): BrowserShell {
  return createBrowserShell({
    userData: options.userData ?? mkdtempSync(join(tmpdir(), 'tessaro-test-')),
    displays: [{ width: 1920, height: 1080 }],
    languages: ['en-US'],
    argv: ['tessaro'],
    signals: false,
    onEnd: () => {},
    log: { info() {}, warn() {}, error: console.error },
    ...options,
  });
}
