import { spawnSync } from 'node:child_process';
import { mkdirSync, readFileSync, rmSync } from 'node:fs';
import { join } from 'node:path';
import { findBrowser, installHeadlessShell, installPackages, project, toolOf } from './setup.mjs';
import { checkTypes } from './types.mjs';

/** Runs everything: walls and types, lint, unit tests and whole runs of the suite. Arguments go to the test runner. */
const results = join(project, 'build', 'test-results.json');

installPackages();
installHeadlessShell();
const browser = findBrowser();
if (!browser) {
  console.error('The tests drive a browser: install Chromium, Chrome or Edge.');
  process.exit(1);
}
const environment = { ...process.env, TESSARO_BROWSER: browser };

const lint = [toolOf('@biomejs/biome', 'biome'), 'check', '--error-on-warnings'];
let passed = 0;
let failed = 0;
console.log('\nwalls and types');
count(checkTypes());
console.log('\nlint and format');
count(spawnSync(process.execPath, lint, { cwd: project, stdio: 'inherit' }).status === 0);

mkdirSync(join(project, 'build'), { recursive: true });
rmSync(results, { force: true });
const { status } = spawnSync(
  process.execPath,
  [
    toolOf('vitest', 'vitest'),
    'run',
    '--reporter=default',
    '--reporter=json',
    `--outputFile.json=${results}`,
    ...process.argv.slice(2),
  ],
  { cwd: project, stdio: 'inherit', env: environment },
);
const tests = readResults();
passed += tests.passed;
failed += tests.failed;
// Something outside any test went wrong, for example a file that can't be loaded.
if (status !== 0 && tests.failed === 0) failed += 1;

console.log(`\n${passed} passed, ${failed} failed`);
process.exit(failed === 0 ? 0 : 1);

function count(ok) {
  if (ok) passed += 1;
  else failed += 1;
}

function readResults() {
  try {
    const { numPassedTests, numFailedTests } = JSON.parse(readFileSync(results, 'utf8'));
    return { passed: numPassedTests, failed: numFailedTests };
  } catch {
    return { passed: 0, failed: 0 };
  }
}
