import { spawnSync } from 'node:child_process';
import { join } from 'node:path';

/** Builds what is stale: the tests drive what is built. A process of its own, since the test runner's setting of NODE_ENV would reach the build. */
export default function setup(): void {
  const build = join(import.meta.dirname, '../tools/build.mjs');
  const { status } = spawnSync(process.execPath, [build, '--for-tests'], { stdio: 'inherit' });
  if (status !== 0) throw new Error('What the tests drive could not be built');
}
