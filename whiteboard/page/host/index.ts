import type { BridgedWindow } from '#bridge';
import type { BoardHost } from './board-host.ts';
import { SuiteHost } from './suite-host.ts';
import { WebHost } from './web-host.ts';

export type { BoardFile, BoardHost, Guest } from './board-host.ts';

/** Finds out whether the page runs in the suite, which gives its pages a bridge. */
export function findHost(): BoardHost {
  const { deskhost } = window as BridgedWindow;
  return deskhost ? new SuiteHost(deskhost) : new WebHost();
}
