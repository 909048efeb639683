import { spawnSync } from 'node:child_process';
import { copyFileSync, existsSync, mkdirSync, mkdtempSync, rmSync, utimesSync, writeFileSync } from 'node:fs';
import { tmpdir } from 'node:os';
import { join } from 'node:path';
import { pathToFileURL } from 'node:url';
import { expect, onTestFinished, test } from 'vitest';
import { isWithin } from './setup.mjs';

test.each([
  ['v20.18.3', false],
  ['v20.19.0', true],
  ['v21.7.3', false],
  ['v22.11.0', false],
  ['v22.12.0', true],
  ['v23.5.0', false],
  ['v24.0.0', true],
  ['v26.1.0', true],
])('Node.js %s is supported: %s', (version, fits) => {
  expect(isWithin(version, '^20.19.0 || ^22.12.0 || >=24.0.0')).toBe(fits);
});

test('with a Node.js version that is too old, the start only prints a message', () => {
  const old = `data:text/javascript,Object.defineProperty(process, 'version', { value: 'v20.11.0' })`;
  const start = spawnSync(process.execPath, ['--import', old, join(import.meta.dirname, 'start.mjs'), '--headless'], {
    encoding: 'utf8',
  });
  expect(start).toMatchObject({ status: 1, stdout: '' });
  expect(start.stderr).toMatch(/^Tessaro needs Node\.js 20 from 20\.19, .* and newer\. This is 20\.11\.0\.\n$/);
});

test.each([
  ['missing packages are installed', undefined, true],
  ['packages that are older than the lock file are installed again', 1000, true],
  ['packages that "npm ci" has just installed are kept', 3000, false],
])('%s', (_, installedAt, installs) => {
  const project = mkdtempSync(join(tmpdir(), 'tessaro-setup-'));
  onTestFinished(() => rmSync(project, { recursive: true, force: true }));
  const write = (path: string, text: string, changedAt = 2000) => {
    writeFileSync(join(project, path), text, { mode: 0o755 });
    utimesSync(join(project, path), changedAt, changedAt);
  };
  for (const folder of ['tools', 'suite', 'node_modules']) mkdirSync(join(project, folder));
  for (const script of ['tools/setup.mjs', 'suite/installed-browser.mjs']) {
    copyFileSync(join(import.meta.dirname, '..', script), join(project, script));
  }
  write('package.json', JSON.stringify({ engines: { node: '>=20.0.0' } }));
  write('package-lock.json', '{}');
  if (installedAt) write('node_modules/.package-lock.json', '{}', installedAt);
  // In place of npm, for either system.
  write('npm', '#!/bin/sh\necho > installed');
  write('npm.cmd', 'echo > installed');

  const setup = pathToFileURL(join(project, 'tools/setup.mjs')).href;
  const script = `import { installPackages } from '${setup}'; installPackages(); installPackages();`;
  const { status } = spawnSync(process.execPath, ['--input-type=module', '--eval', script], {
    env: { ...process.env, PATH: project },
  });
  expect(status).toBe(0);
  expect(existsSync(join(project, 'installed'))).toBe(installs);
});
