import { createHash } from 'node:crypto';
import { existsSync, mkdirSync, readdirSync, readFileSync, rmSync, statSync, writeFileSync } from 'node:fs';
import { join } from 'node:path';
import { pathToFileURL } from 'node:url';
import { publicHalf, release, releaseKey } from './release.mjs';
import { installPackages, project } from './setup.mjs';

/** What the build reads. */
const sources = readdirSync(project, { withFileTypes: true })
  .filter((entry) => entry.isDirectory() && !/^(\.|node_modules$|build$|tests$)/.test(entry.name))
  .map((entry) => entry.name);

/** Whoever starts the suite reads the output: on a busy machine the bundler would fill it with how long its plugins took. */
const quiet = { build: { rollupOptions: { checks: { bundlerTimings: false } } } };

/** Builds what is stale and answers the folder of the build. A development build belongs to the environment "dev". */
export async function build({ production = false, log = console.error } = {}) {
  const folder = join(project, 'build', production ? 'prod' : 'dev');
  const stamp = join(folder, 'stamp');
  const state = stateOfSources();
  if (existsSync(stamp) && readFileSync(stamp, 'utf8') === state) {
    describe(folder, production);
    return folder;
  }
  log('Building …');
  // Vite's plugins decide by it, and a terminal may have set it to something else.
  process.env.NODE_ENV = production ? 'production' : 'development';
  rmSync(folder, { recursive: true, force: true });
  const [{ build: viteBuild, mergeConfig }, { targets }] = await Promise.all([
    import('vite'),
    import('./build-targets.mjs'),
  ]);
  await Promise.all(targets({ folder, production }).map((target) => viteBuild(mergeConfig(target, quiet))));
  mkdirSync(folder, { recursive: true });
  describe(folder, production);
  writeFileSync(stamp, state);
  return folder;
}

/** Beside the program, what it knows of itself. Node.js also reads there that its scripts are modules. */
function describe(folder, production) {
  const { name, version, type } = JSON.parse(readFileSync(join(project, 'package.json'), 'utf8'));
  const description = { name, version, type, ...(production && { releaseKey: publicHalf(releaseKey()) }) };
  writeFileSync(join(folder, 'package.json'), JSON.stringify(description));
}

/** Names, sizes and times of all sources: cheap to take, and different when any file is. */
function stateOfSources() {
  const hash = createHash('sha256').update(readFileSync(join(project, 'package-lock.json')));
  const visit = (folder) => {
    for (const entry of readdirSync(folder, { withFileTypes: true })) {
      const path = join(folder, entry.name);
      if (entry.name.startsWith('.') || /\.(test|fixture)\.tsx?$/.test(entry.name)) continue;
      if (entry.isDirectory()) visit(path);
      else hash.update(`${path} ${statSync(path).size} ${statSync(path).mtimeMs}\n`);
    }
  };
  for (const source of sources) visit(join(project, source));
  return hash.digest('hex');
}

if (import.meta.url === pathToFileURL(process.argv[1] ?? '').href) {
  installPackages();
  const production = process.argv.includes('--production');
  const folder = await build({ production });
  console.log(`The build is in ${folder}`);
  if (production) console.log(`Installed copies on this computer find it as ${release(folder)}`);
}
