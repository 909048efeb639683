import { join } from 'node:path';
import { pathToFileURL } from 'node:url';
import { build } from './build.mjs';
import { followParent } from './follow-parent.mjs';
import { installPackages } from './setup.mjs';

/** Builds what is stale, and runs what serves the web apps until it is ended. */
export async function runWebApps(start) {
  let service;
  let isEnding = false;
  /** The cloud writes its file before it goes. */
  const end = async () => {
    if (isEnding) return;
    isEnding = true;
    await service?.leave();
    process.exit();
  };
  followParent(end);
  installPackages();
  const folder = await build();
  process.on('SIGINT', end).on('SIGTERM', end);
  service = await start(await import(pathToFileURL(join(folder, 'web-apps', 'index.js')).href), end);
  if (isEnding) await service.leave();
}
