/*
 * Checks how the suite detects, reports and starts the receiver, using real files in a temporary
 * folder instead of a real installation. Environment variables point the Windows folders and the
 * program search path at that folder, so the tests can act out each system on one machine. A
 * simulated page asks for the install status over the same channel as a real one.
 */
import { chmodSync, existsSync, mkdirSync, mkdtempSync, writeFileSync } from 'node:fs';
import { tmpdir } from 'node:os';
import { delimiter, join } from 'node:path';
import { afterEach, beforeEach, expect, test, vi } from 'vitest';
import { ThirdPartyApp } from '#common';
import { installShell, type Platform } from '#platform/shell';
import { createTestShell } from '#platform/shell/browser';
import { launchCorvela, ThirdPartyAppManager } from './index.ts';

let folder: string;
beforeEach(() => {
  folder = mkdtempSync(join(tmpdir(), 'companion-'));
  vi.stubEnv('LOCALAPPDATA', join(folder, 'local'));
  vi.stubEnv('ProgramFiles', join(folder, 'programs'));
  // The temporary folder comes first, so a script named mdfind that a test writes there is found
  // before the system's own.
  vi.stubEnv('PATH', [folder, process.env.PATH].join(delimiter));
  for (const level of ['log', 'warn', 'error'] as const) vi.spyOn(console, level).mockReturnValue();
});
afterEach(() => {
  vi.unstubAllEnvs();
  vi.restoreAllMocks();
});

/**
 * Creates missing parent folders and makes the file executable, so it can serve both as an
 * installed program and as a command that is really run.
 */
function write(path: string, script = ''): void {
  const file = join(folder, path);
  mkdirSync(join(file, '..'), { recursive: true });
  writeFileSync(file, `#!/bin/sh\n${script}\n`);
  chmodSync(file, 0o755);
}

async function start(platform: Platform) {
  const desktop = createTestShell({ platform });
  installShell(desktop);
  const manager = new ThirdPartyAppManager();
  const told: unknown[] = [];
  // Listens before the manager is initialized, so a report sent during the first check would be
  // recorded too.
  manager.on('third-party-app-install-status', (...state) => told.push(state));
  await manager.initialize();
  const window = desktop.windows.create({ page: { rights: { kind: 'menu', origins: ['file:'] } } });
  await window.page.load('file:///menu.html');
  const ask = (app: ThirdPartyApp) => desktop.simulate.page(window.page).call('is-app-installed', app);
  return { desktop, manager, told, ask };
}

// The script for the index succeeds only if it receives exactly one argument, which proves that
// the query with its spaces isn't split. The upper-case ending shows that the case of file names
// doesn't matter.
test.each<[string, Platform, boolean, () => void]>([
  ['a program in the folder of programs', 'win32', true, () => write('programs/Corvela Receiver/Receiver.EXE')],
  ["a program in the teacher's own folder", 'win32', true, () => write('local/Programs/corvelareceiver/a.exe')],
  ['a library alone', 'win32', false, () => write('programs/corvelareceiver/a.dll')],
  ['nothing', 'win32', false, () => {}],
  ['a name in the index', 'darwin', true, () => write('mdfind', '[ "$#" = 1 ] && echo "/Applications/Corvela.app"')],
  ['an empty index', 'darwin', false, () => write('mdfind')],
  ['an index that reports an error', 'darwin', false, () => write('mdfind', 'echo found; echo broken >&2')],
  ['a program on a system without receiver', 'linux', false, () => write('programs/corvelareceiver/a.exe')],
])('%s on %s: installed is %s', async (_, platform, installed, prepare) => {
  // Files must exist before the start, because the first check runs there. Asking then finds the
  // same state, so nothing is reported.
  prepare();
  const { ask, told } = await start(platform);
  expect(await ask(ThirdPartyApp.CORVELA)).toBe(installed);
  expect(told).toEqual([]);
});

test('a refresh reports a changed install status, and an unchanged one only on request', async () => {
  const { manager, told, ask } = await start('win32');
  write('programs/corvelareceiver/a.exe');
  expect(await ask(ThirdPartyApp.CORVELA)).toBe(true);
  await manager.refreshInstallStatus();
  // The first check recorded false, so the question above reported the change. The refresh without
  // force found true again and added nothing.
  expect(told).toEqual([['CORVELA', true]]);
  await manager.refreshInstallStatus(true);
  // An application that was never checked has no recorded state, so the first false counts as a
  // change; the second doesn't.
  for (let round = 0; round < 2; round += 1) expect(await ask(ThirdPartyApp.UNSUPPORTED)).toBe(false);
  expect(told.slice(1)).toEqual([
    ['CORVELA', true],
    ['UNSUPPORTED', false],
  ]);
});

// A shell script stands in for the receiver.
test.skipIf(process.platform === 'win32')('the receiver is started as a program, or else by its link', async () => {
  const { desktop } = await start('win32');
  const opened = vi.spyOn(desktop.application, 'openExternal').mockResolvedValue(true);
  write('programs/Corvela Receiver/Corvela Receiver.exe', `echo "$#" > "${folder}/started"`);
  await launchCorvela();
  // The launch is over as soon as the process has been created, which may be before the script has
  // written its file.
  await expect.poll(() => existsSync(join(folder, 'started'))).toBe(true);
  expect(opened).not.toHaveBeenCalled();

  // Without the right to execute it, the file still exists but can't be started, so the launch
  // falls back to the link.
  chmodSync(join(folder, 'programs/Corvela Receiver/Corvela Receiver.exe'), 0o644);
  await launchCorvela();
  expect(opened.mock.calls).toEqual([['corvela://open']]);
});
