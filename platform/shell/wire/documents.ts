import type { InstallBridge } from '#platform/shell';

/**
 * The names of the variables that the built scripts define (each is an `iife` with that name). The server joins these
 * scripts into one that runs first in every document, also in framed ones. It wraps them in a function, so that the
 * page's own scripts can't see the names:
 *
 *     tessaroRuntime.startPage(settings, tessaroBridge.installBridge)
 */
export const scriptNames = {
  runtime: 'tessaroRuntime',
  proxy: 'tessaroProxy',
  bridge: 'tessaroBridge',
  worker: 'tessaroWorker',
} as const;

/**
 * The names in the folder of built assets. The screen is a folder with an `index.html`, whose addresses are relative.
 */
export const assetNames = {
  screen: 'screen',
  runtime: 'runtime.js',
  proxy: 'proxy.js',
  worker: 'worker.js',
} as const;

/** Settings for a document that it can't read from its frame's name, because frames inside a page have other names. */
export interface PageSettings {
  userAgent: string;
  /** The start of the path with which the document may send requests to other external hosts. */
  proxyPrefix: string;
}

/** The page runtime's only export. `install` is passed only in the view's own document. */
export type StartPage = (settings: PageSettings, install: InstallBridge | undefined) => void;

/** Header of requests by a page's own service worker. */
export const workerHeader = 'x-tessaro-worker';

/** Header of the error page for a page that can't be reached. */
export const unreachedHeader = 'x-tessaro-unreached';
