import { chmodSync, mkdtempSync, writeFileSync } from 'node:fs';
import { tmpdir } from 'node:os';
import { join } from 'node:path';
import { afterEach, beforeEach, expect, test, vi } from 'vitest';
import { installShell, type Platform } from '#platform/shell';
import { type BrowserShell, createTestShell } from '#platform/shell/browser';
import { LoginItemManager } from './login-item-manager.ts';
import { detectOpenAtLogin, endOpenAtLoginPhase, isOpeningAtLogin } from './open-at-login.ts';

const { PATH } = process.env;
let desktop: BrowserShell;

beforeEach(() => vi.spyOn(console, 'log').mockReturnValue());
afterEach(() => {
  process.env.PATH = PATH;
  vi.restoreAllMocks();
});

function open(options: Parameters<typeof createTestShell>[0]): void {
  desktop = createTestShell(options);
  installShell(desktop);
}

/** Replaces the system program that looks for the login item. */
function systemAnswers(script: string): void {
  const folder = mkdtempSync(join(tmpdir(), 'tessaro-osascript-'));
  writeFileSync(join(folder, 'osascript'), `#!/bin/sh\n${script}\n`);
  chmodSync(join(folder, 'osascript'), 0o755);
  process.env.PATH = `${folder}:${PATH}`;
}

async function start(): Promise<boolean[]> {
  const told: boolean[] = [];
  const manager = new LoginItemManager();
  manager.on('isFirstRun', (value) => told.push(value));
  await manager.initialize();
  return told;
}

test.each([
  ['win32', ['suite', ' --open-at-login '], true],
  ['win32', ['suite'], false],
  ['darwin', ['suite', '--open-at-login'], true],
  ['linux', ['suite', '--open-at-login'], false],
] as const)('a start at login on %s with %j: %s', (platform, argv, expected) => {
  open({ platform, argv });
  detectOpenAtLogin();
  expect(isOpeningAtLogin()).toBe(expected);
  endOpenAtLoginPhase();
  expect(isOpeningAtLogin()).toBe(false);
});

test.each([
  ['win32', true, { openAtLogin: true, args: ['--open-at-login'] }],
  ['win32', false, { openAtLogin: false }],
  ['linux', true, { openAtLogin: false }],
] as [Platform, boolean, object][])('login item on %s, suite installed: %s', async (platform, packaged, item) => {
  open({ platform, packaged });
  expect(await start()).toEqual([]);
  expect(desktop.application.loginItem()).toEqual(item);
});

// A shell script stands in for the system's program.
const testWithShell = test.skipIf(process.platform === 'win32');

testWithShell('macOS: the first start creates the login item, and a removed one isn’t created again', async () => {
  open({ platform: 'darwin', packaged: true });
  systemAnswers('echo "no such item" >&2; exit 1');
  expect(await start()).toEqual([true]);
  expect(desktop.application.loginItem().openAtLogin).toBe(true);
  desktop.application.setLoginItem({ openAtLogin: false });
  expect(await start()).toEqual([false]);
  expect(desktop.application.loginItem().openAtLogin).toBe(false);
});

testWithShell.each([
  ['DELETED', [true], true],
  ['VALID', [false], false],
  ['something else', [], false],
])('macOS: the search for the login item returns %s', async (answer, told, registered) => {
  open({ platform: 'darwin', packaged: true });
  systemAnswers(`echo " ${answer} "`);
  expect(await start()).toEqual(told);
  expect(desktop.application.loginItem().openAtLogin).toBe(registered);
});
