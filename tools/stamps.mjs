import { createHash } from 'node:crypto';
import { existsSync, mkdirSync, readdirSync, readFileSync, rmSync, statSync, writeFileSync } from 'node:fs';
import { dirname, isAbsolute, join, relative, resolve, sep } from 'node:path';
import { packageFolders } from './notices.mjs';

/**
 * Builds those of the named targets, each Vite's configuration, that have read something which has changed since, and
 * removes from `folder` what none of them writes any more. `configuration` names the files on which all targets depend,
 * and where they are written down. What each has read and written stands beside the folder: everything in it is
 * shipped. Resolves to the folders of the packages' files that the build has.
 */
export async function buildStale({ project, folder, configuration, loadTargets, build }) {
  // Taken before the build: a file that is changed meanwhile is stale the next time.
  const { file, stamps, sources, isFresh, isAllFresh } = lastBuild({ project, folder, configuration });
  if (isAllFresh) return packagesIn(stamps);

  const targets = await loadTargets();
  const names = Object.keys(targets);
  const stale = names.filter((name) => !isFresh(name));
  // A build that ends halfway leaves no state for what it had begun.
  const now = Object.fromEntries(names.map((name) => [name, stale.includes(name) ? { writes: [] } : stamps[name]]));
  mkdirSync(folder, { recursive: true });
  writeFileSync(file, JSON.stringify(now));
  const results = await Promise.allSettled(
    stale.map(async (name) => {
      const { reads, writes, packages, plugin } = recorder(project, folder);
      await build({ ...targets[name], plugins: [...(targets[name].plugins ?? []), plugin] });
      const state = stateOf([...reads], sources);
      now[name] = { state, reads: [...reads], writes: [...writes], packages: [...packages] };
    }),
  );
  writeFileSync(file, JSON.stringify(now));
  const failure = results.find(({ status }) => status === 'rejected');
  if (failure) throw failure.reason;
  const written = new Set(Object.values(now).flatMap(({ writes }) => writes));
  for (const path of filesBelow(folder)) if (!written.has(path)) rmSync(join(folder, path));
  return packagesIn(now);
}

/** Whether `buildStale` would find nothing to build. */
export function isBuilt(options) {
  return lastBuild(options).isAllFresh;
}

function lastBuild({ project, folder, configuration }) {
  const file = `${folder}.stamps.json`;
  const stamps = readStamps(file);
  const sources = marksOfSources(project, configuration);
  const isFresh = (name) =>
    stamps[name]?.state === stateOf(stamps[name]?.reads ?? [], sources) &&
    stamps[name].writes.every((path) => existsSync(join(folder, path)));
  const names = Object.keys(stamps);
  return { file, stamps, sources, isFresh, isAllFresh: names.length > 0 && names.every(isFresh) };
}

function packagesIn(stamps) {
  return [...new Set(Object.values(stamps).flatMap(({ packages }) => packages))];
}

/** Notes what a build reads below `project`, writes below `folder`, and has from packages. */
function recorder(project, folder) {
  const reads = new Set();
  const writes = new Set();
  const packages = new Set();
  let config;
  function generateBundle(_, bundle) {
    for (const path of packageFolders(project, config.root, bundle, this.getModuleIds())) packages.add(path);
  }
  const plugin = {
    name: 'tessaro-stamps',
    // The scripts of workers are bundles of their own.
    config: () => ({ worker: { plugins: () => [{ name: 'tessaro-stamps', generateBundle }] } }),
    generateBundle,
    configResolved(resolved) {
      config = resolved;
    },
    writeBundle(_, bundle) {
      for (const id of this.getModuleIds()) {
        const file = id.replace(/^\0/, '').replace(/\?.*$/s, '');
        const path = pathWithin(project, file);
        // Packages change with the lock file, and what the bundler makes up stands nowhere.
        if (isAbsolute(file) && !/^(\.\.|node_modules)\//.test(path)) reads.add(path);
      }
      const copied = config.publicDir && existsSync(config.publicDir) ? filesBelow(config.publicDir) : [];
      const out = resolve(config.root, config.build.outDir);
      for (const name of [...Object.keys(bundle), ...copied]) writes.add(pathWithin(folder, join(out, name)));
    },
  };
  return { reads, writes, packages, plugin };
}

/**
 * Different whenever the same target could become another. Scripts and JSON are modules, so the build names those that
 * it read. Of other files it doesn't name all, and a pattern or an import may find a new one: of the folders from which
 * it read anything, every such file counts, and every name.
 */
function stateOf(reads, sources) {
  const read = new Set(reads);
  const folders = new Set(reads.map((path) => dirname(path)));
  const hash = createHash('sha256').update(sources.configuration);
  for (const [path, mark] of sources.marks) {
    const counts = read.has(path) || !/\.(tsx?|json)$/.test(path) || path.includes('/public/');
    if (read.has(path) || isBelowOne(folders, path)) hash.update(counts ? `${path} ${mark}\n` : `${path}\n`);
  }
  return hash.digest('hex');
}

function isBelowOne(folders, path) {
  for (let folder = dirname(path); folder !== '.'; folder = dirname(folder)) if (folders.has(folder)) return true;
  return false;
}

/** Size and time of every source: cheap to take, and different when the file is. */
function marksOfSources(project, configuration) {
  const marks = new Map();
  const types = [];
  const pages = [];
  for (const path of filesBelow(project, isSource)) {
    const { size, mtimeMs } = statSync(join(project, path));
    marks.set(path, `${size} ${mtimeMs}`);
    // The bundler reads compiler options from these files, too.
    if (/(^|\/)tsconfig[^/]*\.json$/.test(path)) types.push(path);
    // A new page may be a target that isn't known yet.
    if (path.endsWith('/index.html')) pages.push(path);
  }
  const hash = createHash('sha256').update(pages.join('\n'));
  for (const path of [...configuration, ...types]) hash.update(`${path}\n`).update(readFileSync(join(project, path)));
  return { marks, configuration: hash.digest('hex') };
}

function isSource(path) {
  return !/^(node_modules|build|tests)$|(^|\/)\.[^/]*$|\.(test|fixture)\.tsx?$/.test(path);
}

/** Paths relative to the folder, with "/" everywhere. What isn't wanted is left out with all below it. */
function filesBelow(folder, isWanted = () => true) {
  const paths = [];
  const visit = (below) => {
    for (const entry of readdirSync(join(folder, below), { withFileTypes: true })) {
      if (!isWanted(`${below}${entry.name}`)) continue;
      if (entry.isDirectory()) visit(`${below}${entry.name}/`);
      else paths.push(`${below}${entry.name}`);
    }
  };
  visit('');
  return paths;
}

function pathWithin(folder, path) {
  return relative(folder, path).split(sep).join('/');
}

/** Returns no stamps if the file can't be read, so that everything is built. */
function readStamps(file) {
  try {
    return JSON.parse(readFileSync(file, 'utf8'));
  } catch {
    return {};
  }
}
