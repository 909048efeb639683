import { mkdirSync, mkdtempSync } from 'node:fs';
import { tmpdir } from 'node:os';
import { join } from 'node:path';
import { expect, test } from 'vitest';
import { createTestShell } from './test-shell.ts';

function startQuitting() {
  const heard: string[] = [];
  const shell = createTestShell({ onEnd: (code, relaunch) => heard.push(`end ${code} ${relaunch ?? ''}`.trim()) });
  shell.application.on('will-quit', () => heard.push('will-quit'));
  shell.application.on('window-all-closed', () => heard.push('window-all-closed'));
  const window = shell.windows.create({});
  window.on('closed', () => heard.push('closed'));
  return { shell, window, heard };
}

test('the application and any window can prevent quitting', () => {
  const { shell, window, heard } = startQuitting();
  let held = true;
  shell.application.on('before-quit', (event) => {
    heard.push('before-quit');
    if (held) event.prevent();
  });
  shell.application.quit();
  held = false;
  const release = window.on('close', (event) => event.prevent());
  shell.application.quit();
  expect(heard).toEqual(['before-quit', 'before-quit']);
  expect(window.destroyed).toBe(false);
  release();
  shell.application.quit();
  expect(heard.slice(2)).toEqual(['before-quit', 'closed', 'will-quit', 'end 0']);
});

test('closing the last window ends the suite, unless there is a listener for that event', () => {
  const { window, heard } = startQuitting();
  window.close();
  expect(heard).toEqual(['closed', 'window-all-closed']);
  const ended: number[] = [];
  createTestShell({ onEnd: (code) => ended.push(code) })
    .windows.create({})
    .close();
  expect(ended).toEqual([0]);
});

test('the end of the session is reported as a shutdown, or quits the suite if there is no listener', () => {
  const { shell, heard } = startQuitting();
  const remove = shell.power.on('shutdown', () => heard.push('shutdown'));
  shell.endSession();
  expect(heard).toEqual(['shutdown']);
  remove();
  shell.application.relaunch({ args: ['--again'] });
  shell.endSession();
  expect(heard).toEqual(['shutdown', 'closed', 'will-quit', 'end 0 tessaro,--again']);
});

test.each([
  ['darwin', ['suite://token?code=1']],
  ['win32', []],
] as const)('on %s, a start with an address emits "open-url" with %j', async (platform, expected) => {
  const { application } = createTestShell({ platform, argv: ['tessaro', 'suite://token?code=1'] });
  const heard: string[] = [];
  application.registerScheme('suite');
  application.on('open-url', (url) => heard.push(url));
  await application.whenReady();
  expect(heard).toEqual(expected);
});

test.each([
  ['darwin', ['open-url suite://token?code=1']],
  ['win32', ['second-instance tessaro suite://token?code=1']],
] as const)('on %s an address of a registered scheme reaches the suite', async (platform, expected) => {
  const shell = createTestShell({ platform });
  const heard: string[] = [];
  expect(await shell.application.openExternal('suite://token?code=1')).toBe(false);
  shell.application.registerScheme('suite');
  shell.application.on('open-url', (url) => heard.push(`open-url ${url}`));
  shell.application.on('second-instance', (argv) => heard.push(`second-instance ${argv.join(' ')}`));
  expect(await shell.application.openExternal('suite://token?code=1')).toBe(true);
  expect(heard).toEqual([]);
  await shell.application.whenReady();
  expect(heard).toEqual(expected);
});

test("a suite that can't write its lock logs the reason and ends with an error code", () => {
  const userData = mkdtempSync(join(tmpdir(), 'tessaro-lock-'));
  mkdirSync(join(userData, 'instance.lock'));
  const heard: unknown[] = [];
  const log = { info() {}, warn() {}, error: (text: unknown) => heard.push(text) };
  const { application } = createTestShell({ userData, log, onEnd: (code) => heard.push(code) });
  expect(() => application.requestSingleInstanceLock()).toThrow();
  application.quit();
  expect(heard).toEqual([expect.stringContaining(userData), 2]);
});

test('a window that has the focus keeps it when the suite becomes the active application', () => {
  const shell = createTestShell();
  const focused = shell.windows.create({ clicks: 'through-with-moves' });
  shell.windows.create({ level: { name: 'floating', relative: 0 } });
  focused.focus();
  shell.application.focus();
  expect(focused.isFocused()).toBe(true);
});
