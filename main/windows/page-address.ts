import { join } from 'node:path';

/** The start page of the suite's page bundle; every suite window loads it with a route. */
export function pageBundle(): string {
  return join(distFolder(), 'index.html');
}

/** Runs in every page of the suite before the page's own scripts. */
export function bridgeScript(): string {
  return join(distFolder(), '../bridge/bridge.js');
}

function distFolder(): string {
  const folder = process.env.DIST;
  if (!folder) throw new Error('DIST does not name the folder of the page bundle');
  return folder;
}
