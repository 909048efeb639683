import { readFileSync, realpathSync, writeFileSync } from 'node:fs';
import { join } from 'node:path';
import { fileURLToPath } from 'node:url';
import { writeNotices } from './notices.mjs';
import { publicHalf, release, releaseKey } from './release.mjs';
import { installPackages, project } from './setup.mjs';
import { buildStale } from './stamps.mjs';

/** Files on which every target depends. */
const configuration = [
  'package.json',
  'package-lock.json',
  'tools/build.mjs',
  'tools/build-targets.mjs',
  'tools/notices.mjs',
  'tools/offline-app.mjs',
  'tools/stamps.mjs',
  'design/gallery/vite.config.mjs',
];

/** Without this option the bundler prints how long its plugins took, if the computer is busy. */
const quiet = { build: { rollupOptions: { checks: { bundlerTimings: false } } } };

/** Builds what is stale, and returns the folder of the build. A development build belongs to the environment "dev". */
export async function build({ production = false, log = console.error } = {}) {
  const folder = join(project, 'build', production ? 'prod' : 'dev');
  // Vite's plugins decide by it, and a terminal may have set it to something else.
  process.env.NODE_ENV = production ? 'production' : 'development';
  const sources = await buildStale({
    project,
    folder,
    configuration,
    loadTargets: async () => {
      log('Building …');
      const { targets } = await import('./build-targets.mjs');
      return targets({ folder, production });
    },
    build: async (target) => {
      const { build: viteBuild, mergeConfig } = await import('vite');
      await viteBuild(mergeConfig(target, quiet));
    },
  });
  describe(folder, production);
  if (production) writeNotices({ project, folder, sources, complain: log });
  return folder;
}

/** Beside the program, what it knows of itself. Node.js also reads there that its scripts are modules. */
function describe(folder, production) {
  const { name, version, type } = JSON.parse(readFileSync(join(project, 'package.json'), 'utf8'));
  const description = { name, version, type, ...(production && { releaseKey: publicHalf(releaseKey()) }) };
  writeFileSync(join(folder, 'package.json'), JSON.stringify(description));
}

// A link may have led here.
if (process.argv[1] && realpathSync(process.argv[1]) === fileURLToPath(import.meta.url)) {
  installPackages();
  const production = process.argv.includes('--production');
  // The tests drive the development build, some of them the shipped one too, and nothing is released for them.
  if (process.argv.includes('--for-tests')) {
    await build();
    if (production) await build({ production });
  } else {
    const folder = await build({ production });
    console.log(`The build is in ${folder}`);
    if (production) console.log(`Installed copies on this computer find it as ${release(folder)}`);
  }
}
