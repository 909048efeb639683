import { spawnSync } from 'node:child_process';
import { join } from 'node:path';
import { expect, test } from 'vitest';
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
])('Node.js %s: %s', (version, fits) => {
  expect(isWithin(version, '^20.19.0 || ^22.12.0 || >=24.0.0')).toBe(fits);
});

test('a start with a Node.js that is too old says so first, and does nothing', () => {
  const old = `data:text/javascript,Object.defineProperty(process, 'version', { value: 'v20.11.0' })`;
  const start = spawnSync(process.execPath, ['--import', old, join(import.meta.dirname, 'start.mjs'), '--headless'], {
    encoding: 'utf8',
  });
  expect(start).toMatchObject({ status: 1, stdout: '' });
  expect(start.stderr).toMatch(/^Tessaro needs Node\.js 20 from 20\.19, .* and newer\. This is 20\.11\.0\.\n$/);
});
