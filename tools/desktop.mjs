import { spawn } from 'node:child_process';
import { existsSync, readFileSync } from 'node:fs';
import { createRequire } from 'node:module';
import { join } from 'node:path';
import { build } from './build.mjs';
import { followParent } from './follow-parent.mjs';
import { hasDisplay, installPackages, project } from './setup.mjs';

/** `npm run desktop`: fetches Electron's program when it is missing, builds what is stale and runs the suite on this desktop. */
let suite;
followParent(() => (suite ? suite.kill('SIGTERM') : process.exit(1)));
installPackages();
if (!hasDisplay()) refuse('There is no display here for the windows of Tessaro.');
const electron = join(project, 'node_modules', 'electron');
const program = await fetchProgram();
if (process.platform === 'darwin') {
  console.log(
    'macOS knows no addresses of a program that was started from its sources: signing in can’t come back to it.',
  );
}
const folder = await build();

suite = spawn(program, [join(folder, 'desktop', 'index.js'), ...process.argv.slice(2)], {
  stdio: ['ignore', 'ignore', 'pipe', 'ipc'],
});
let complaint = '';
suite.stderr.on('data', (text) => {
  complaint = (complaint + text).slice(-4000);
});
suite.on('message', ({ say }) => say && console.log(say));
suite.on('exit', (code, signal) => {
  if (code)
    console.error(
      complaint
        .trim()
        .split('\n')
        .at(code === 2 ? -1 : 0),
    );
  process.exit(code ?? (signal ? 1 : 0));
});

// Ctrl+C reaches the suite by itself; both signals mean that it should end, and this process waits for it.
process.on('SIGINT', () => {});
process.on('SIGTERM', () => suite.kill('SIGTERM'));

/** The package brings no program: it fetches the one for this system, once. */
async function fetchProgram() {
  if (!existsSync(join(electron, 'path.txt'))) {
    const [major, minor] = process.versions.node.split('.').map(Number);
    if (major < 22 || (major === 22 && minor < 12)) {
      refuse(`Electron is fetched with Node.js 22.12 or newer; this is ${process.versions.node}.`);
    }
    console.error('Fetching Electron …');
    const fetching = spawn(process.execPath, [join(electron, 'install.js')], {
      stdio: ['ignore', 'ignore', 'inherit'],
    });
    const code = await new Promise((resolve) => fetching.once('exit', resolve));
    if (code !== 0) refuse('Electron could not be fetched: its program comes from github.com.');
  }
  readFileSync(join(electron, 'path.txt'));
  return createRequire(import.meta.url)('electron');
}

function refuse(text) {
  console.error(text);
  process.exit(1);
}
