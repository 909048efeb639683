import { spawn } from 'node:child_process';
import { existsSync, readFileSync } from 'node:fs';
import { join } from 'node:path';
import { build } from './build.mjs';
import { followParent } from './follow-parent.mjs';
import { runSuite } from './run-suite.mjs';
import { hasDisplay, installPackages, isWithin, project } from './setup.mjs';

/**
 * `npm run desktop`: fetches Electron's program when it is missing, builds what is stale and runs the suite on this
 * desktop.
 */
let suite;
followParent(end);
if (!hasDisplay()) refuse('There is no display here for the windows of Tessaro.');
installPackages();
const electron = join(project, 'node_modules', 'electron');
const program = installedProgram() ?? (await fetchProgram());
if (process.platform === 'darwin') {
  console.log(
    'Signing in can’t come back to Tessaro here: macOS hands addresses only to applications that are installed.',
  );
}
const folder = await build();

// Started from a program that is made with Electron itself, it would take this for a script of Node.js.
const { ELECTRON_RUN_AS_NODE: _, ...env } = process.env;
suite = runSuite(program, [join(folder, 'desktop', 'index.js'), ...process.argv.slice(2)], {
  env,
  // Ctrl+C would reach the processes of its pages too, and they would be gone before they are saved.
  detached: process.platform !== 'win32',
});
for (const signal of ['SIGINT', 'SIGTERM', 'SIGHUP']) process.on(signal, end);

/** The suite ends when it loses its start, and this process with it. */
function end() {
  if (!suite) process.exit(1);
  if (suite.child.connected) suite.child.disconnect();
}

function installedProgram() {
  const [path, version] = ['path.txt', 'dist/version'].map((name) => {
    const file = join(electron, name);
    return existsSync(file) ? readFileSync(file, 'utf8').trim() : undefined;
  });
  const wanted = JSON.parse(readFileSync(join(electron, 'package.json'), 'utf8')).version;
  const installed = path && version?.replace('v', '') === wanted ? join(electron, 'dist', path) : undefined;
  return installed && existsSync(installed) ? installed : undefined;
}

/** The package brings no program: it fetches the one for this system, once. */
async function fetchProgram() {
  if (!isWithin(process.version, '^22.12.0 || >=23.0.0')) {
    refuse(`Electron is fetched with Node.js 22.12 or newer; this is ${process.version.slice(1)}.`);
  }
  console.error('Fetching Electron …');
  const fetching = spawn(process.execPath, [join(electron, 'install.js')], { stdio: 'ignore' });
  await new Promise((resolve) => fetching.once('exit', resolve));
  return installedProgram() ?? refuse('Electron could not be fetched: its program comes from github.com.');
}

function refuse(text) {
  console.error(text);
  process.exit(1);
}
