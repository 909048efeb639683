import { existsSync, readFileSync } from 'node:fs';
import { join } from 'node:path';
import { json, problem } from './server/answers.ts';
import type { Handler } from './services.ts';

/** Returns the latest release of `npm run build`. Before the first one, there is no version to install. */
export const latestRelease: Handler = (_, { file }) => {
  const path = join(file.folder, 'updates', 'latest.json');
  return json(existsSync(path) ? JSON.parse(readFileSync(path, 'utf8')) : { version: '0.0.0' });
};

export const releaseArchive: Handler = ({ url }, { file }) => {
  const [name = ''] = /[^/]+$/.exec(url.pathname) ?? [];
  const path = join(file.folder, 'updates', name);
  if (!/^tessaro-[\d.]+\.release$/.test(name) || !existsSync(path)) return problem(404, 'NOT_FOUND', 'No such release');
  return { status: 200, headers: { 'Content-Type': 'application/octet-stream' }, body: readFileSync(path) };
};
