import { spawn } from 'node:child_process';
import { readFileSync, realpathSync } from 'node:fs';
import { join } from 'node:path';
import { fileURLToPath } from 'node:url';
import { writeNotices } from './notices.mjs';
import { publicHalf, release, releaseKey } from './release.mjs';
import { installPackages, project } from './setup.mjs';
import { buildStale, isBuilt } from './stamps.mjs';
import { writeIfChanged } from './write-if-changed.mjs';

/** Files on which every target depends. */
const configuration = [
  'package.json',
  'package-lock.json',
  'tools/build.mjs',
  'tools/build-targets.mjs',
  'tools/notices.mjs',
  'tools/offline-app.mjs',
  'tools/stamps.mjs',
  'tools/write-if-changed.mjs',
  'design/gallery/vite.config.mjs',
];

/** Leaves out what the bundler would print although nothing is wrong. */
const quiet = {
  build: {
    rollupOptions: {
      // How long the plugins took, if the computer is busy.
      checks: { bundlerTimings: false },
      onLog(level, log, report) {
        // HarfBuzz names a module of Node.js, which it never loads in a page.
        const isKnown = log.message.includes('externalized for browser') && log.message.includes('/harfbuzzjs/');
        if (!isKnown) report(level, log);
      },
    },
  },
};

/**
 * Builds what is stale, and returns the folder of the build. A development build belongs to the environment "dev".
 * `inChild` leaves the work to another process, whose memory is free again afterwards. `key` is the public key of the
 * later releases that a shipped build accepts. Without it the build keeps the one that it has.
 */
export async function build({ production = false, log = console.error, inChild = false, key } = {}) {
  const folder = join(project, 'build', production ? 'prod' : 'dev');
  if (inChild && !isBuilt({ project, folder, configuration })) {
    await buildInChild(production);
    return folder;
  }
  // Read before the build, which deletes the description, and which would be in vain without a key.
  const acceptedKey = production ? (key ?? readDescription(folder).releaseKey ?? publicKeyOrExit()) : undefined;
  // Vite's plugins decide by it, and a terminal may have set it to something else. The development build has the fast
  // React, too: people work with it, and the tests drive it. The unit tests show React's warnings.
  process.env.NODE_ENV = 'production';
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
  describe(folder, acceptedKey);
  if (production) writeNotices({ project, folder, sources, complain: log });
  return folder;
}

/** If the build fails, this process ends, too; if this process ends, so does the build. */
async function buildInChild(production) {
  const args = [fileURLToPath(import.meta.url), '--for-start', ...(production ? ['--production'] : [])];
  const child = spawn(process.execPath, args, { stdio: ['inherit', 'inherit', 'inherit', 'ipc'] });
  const code = await new Promise((resolve) => child.once('exit', resolve));
  if (code !== 0) process.exit(code ?? 1);
}

/** Writes what the program knows about itself. Node.js also reads there that its scripts are modules. */
function describe(folder, releaseKey) {
  const { name, version, type } = JSON.parse(readFileSync(join(project, 'package.json'), 'utf8'));
  writeIfChanged(join(folder, 'package.json'), JSON.stringify({ name, version, type, releaseKey }));
}

/** Returns an empty record if nothing has been built yet. */
function readDescription(folder) {
  try {
    return JSON.parse(readFileSync(join(folder, 'package.json'), 'utf8'));
  } catch {
    return {};
  }
}

// A link may have led here.
if (process.argv[1] && realpathSync(process.argv[1]) === fileURLToPath(import.meta.url)) {
  installPackages();
  const production = process.argv.includes('--production');
  // The tests drive the development build, some of them the shipped one too, and nothing is released for them.
  if (process.argv.includes('--for-tests')) {
    await build();
    if (production) await build({ production });
  } else if (process.argv.includes('--for-start')) {
    process.once('disconnect', () => process.exit(1));
    // Listening alone would keep this process running after the build.
    process.channel?.unref();
    await build({ production });
  } else {
    const key = production ? publicKeyOrExit() : undefined;
    const folder = await build({ production, key });
    console.log(`The build is in ${folder}`);
    if (production) console.log(`Installed copies on this computer find it as ${release(folder)}`);
  }
}

function publicKeyOrExit() {
  try {
    return publicHalf(releaseKey());
  } catch (error) {
    console.error(error.message);
    process.exit(1);
  }
}
