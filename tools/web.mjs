import { join } from 'node:path';
import { pathToFileURL } from 'node:url';
import { build } from './build.mjs';
import { followParent } from './follow-parent.mjs';
import { installPackages } from './setup.mjs';

/** `npm run web`: builds what is stale, and serves the Spinner and the Timer as web pages until it is ended. */
let serving;
let isEnding = false;
followParent(end);
installPackages();
const folder = await build();
process.on('SIGINT', end).on('SIGTERM', end);
const { serveWebApps } = await import(pathToFileURL(join(folder, 'web-apps', 'index.js')).href);
serving = await serveWebApps();
if (isEnding) await serving.leave();

/** The cloud writes its file before it goes. */
async function end() {
  if (isEnding) return;
  isEnding = true;
  await serving?.leave();
  process.exit();
}
