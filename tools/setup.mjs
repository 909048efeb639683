import { spawnSync } from 'node:child_process';
import { createHash } from 'node:crypto';
import { existsSync, readFileSync, writeFileSync } from 'node:fs';
import { delimiter, join } from 'node:path';
import { fileURLToPath } from 'node:url';

/** The project's folder. What stands in this file runs before anything is installed, so it uses Node.js alone. */
export const project = fileURLToPath(new URL('..', import.meta.url));

const lockFile = join(project, 'package-lock.json');
const installedLock = join(project, 'node_modules', '.tessaro-lock');

/** Installs the npm packages when they are missing or the lock file has changed since. */
export function installPackages() {
  const wanted = createHash('sha256').update(readFileSync(lockFile)).digest('hex');
  if (existsSync(installedLock) && readFileSync(installedLock, 'utf8') === wanted) return;
  console.error('Installing the packages …');
  const npm = process.platform === 'win32' ? 'npm.cmd' : 'npm';
  run(npm, ['ci', '--ignore-scripts', '--no-audit', '--no-fund', '--loglevel=error'], {
    shell: process.platform === 'win32',
  });
  writeFileSync(installedLock, wanted);
}

/** The path of an installed Chromium, Chrome or Edge; on Debian, for root, Chromium is installed when there is none. */
export function findBrowser() {
  const found = installedBrowser();
  if (found || !canInstallChromium()) return found;
  console.error('Installing Chromium …');
  run('apt-get', ['update', '-qq']);
  run('apt-get', ['install', '-y', '-qq', '--no-install-recommends', 'chromium'], {
    env: { ...process.env, DEBIAN_FRONTEND: 'noninteractive' },
  });
  return installedBrowser();
}

const names = [
  'chromium',
  'chromium-browser',
  'google-chrome-stable',
  'google-chrome',
  'microsoft-edge',
  'chrome',
  'msedge',
];

const usualPlaces = {
  darwin: ['Google Chrome', 'Chromium', 'Microsoft Edge'].map(
    (name) => `/Applications/${name}.app/Contents/MacOS/${name}`,
  ),
  win32: ['ProgramFiles', 'ProgramFiles(x86)', 'LOCALAPPDATA']
    .map((name) => process.env[name])
    .filter(Boolean)
    .flatMap((folder) => [
      join(folder, 'Google', 'Chrome', 'Application', 'chrome.exe'),
      join(folder, 'Chromium', 'Application', 'chrome.exe'),
      join(folder, 'Microsoft', 'Edge', 'Application', 'msedge.exe'),
    ]),
};

function installedBrowser() {
  const ending = process.platform === 'win32' ? '.exe' : '';
  const onPath = (process.env.PATH ?? '')
    .split(delimiter)
    .flatMap((folder) => names.map((name) => join(folder, name + ending)));
  return [process.env.TESSARO_BROWSER, ...onPath, ...(usualPlaces[process.platform] ?? [])].find(
    (path) => path && existsSync(path),
  );
}

function canInstallChromium() {
  return process.platform === 'linux' && process.getuid?.() === 0 && existsSync('/etc/debian_version');
}

function run(program, args, options = {}) {
  const { status, error } = spawnSync(program, args, { cwd: project, stdio: ['ignore', 2, 2], ...options });
  if (status !== 0) {
    console.error(`"${program} ${args.join(' ')}" failed${error ? `: ${error.message}` : ''}`);
    process.exit(1);
  }
}
