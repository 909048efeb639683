import type { InstallBridge } from '#platform/shell';

/**
 * Every document that the server hands out, framed ones too, begins with one classic script, before anything of the
 * page's own. The server joins it inside a function, so that the page's scripts see none of its names, from built files
 * that each define one variable (`iife` with that name):
 *
 *     tessaroRuntime.startPage(settings, tessaroBridge.installBridge)
 */
export const scriptNames = {
  runtime: 'tessaroRuntime',
  proxy: 'tessaroProxy',
  bridge: 'tessaroBridge',
  worker: 'tessaroWorker',
} as const;

/** What stands in the folder of built assets. The screen is a folder with its `index.html`, whose addresses are relative. */
export const assetNames = {
  screen: 'screen',
  runtime: 'runtime.js',
  proxy: 'proxy.js',
  worker: 'worker.js',
} as const;

/** What a document must know and can't read from its frame's name, because frames inside a page have other names. */
export interface PageSettings {
  userAgent: string;
  /** Lets the document's requests pass to other hosts of the outside: the beginning of their path. */
  proxyPrefix: string;
}

/** The page runtime's one export. The view's bridge is given to the view's own document only. */
export type StartPage = (settings: PageSettings, install: InstallBridge | undefined) => void;

/** Marks what a page's own worker asks its host for. */
export const workerHeader = 'x-tessaro-worker';

/** Marks what the shell shows in place of a page that can't be reached. */
export const unreachedHeader = 'x-tessaro-unreached';
