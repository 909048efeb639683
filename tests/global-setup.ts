import { spawnSync } from 'node:child_process';
import { readFileSync } from 'node:fs';
import { join } from 'node:path';
import type { TestProject } from 'vitest/node';

/** Builds what is stale, since the tests drive what is built. The shipped build is made when a test asks for it. */
export default function setup({ vitest }: TestProject): void {
  const shipped = vitest.state.getPaths().some((path) => /--production|build\/prod/.test(readFileSync(path, 'utf8')));
  // In a process of its own, because the test runner has settings for Vite that would reach the build.
  const build = join(import.meta.dirname, '../tools/build.mjs');
  const { status } = spawnSync(process.execPath, [build, '--for-tests', ...(shipped ? ['--production'] : [])], {
    stdio: 'inherit',
  });
  if (status !== 0) throw new Error('What the tests drive could not be built');
}
