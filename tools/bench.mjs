import { spawnSync } from 'node:child_process';
import { join } from 'node:path';
import { build } from './build.mjs';
import { findBrowser, installPackages, project } from './setup.mjs';

/**
 * `npm run bench`: measures the shipped build, and prints a line for each result. Names after `--`, such as `start`,
 * select measurements of `bench/index.ts`.
 */
installPackages();
const browser = findBrowser();
if (!browser) {
  console.error('The measurements drive a browser: install Chromium, Google Chrome or Microsoft Edge.');
  process.exit(1);
}
await build({ production: true });
const { build: viteBuild } = await import('vite');
const outDir = join(project, 'build', 'bench');
await viteBuild({
  configFile: false,
  logLevel: 'warn',
  define: { DEFAULT_ENVIRONMENT_OF_BUILD: '"dev"' },
  build: {
    ssr: true,
    outDir,
    target: 'es2023',
    rollupOptions: { input: ['index', 'empty-suite'].map((name) => join(project, `tools/bench/${name}.ts`)) },
  },
});
const { status } = spawnSync(process.execPath, [join(outDir, 'index.js'), ...process.argv.slice(2)], {
  cwd: project,
  stdio: 'inherit',
  env: { ...process.env, TESSARO_BROWSER: browser },
});
process.exit(status ?? 1);
