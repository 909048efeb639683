import type { StartPage } from '#platform/shell/wire';
import { startNestedFrame } from './nested-frame.ts';
import { overrideUserAgent } from './user-agent.ts';
import { startView } from './view.ts';

/**
 * The first thing that runs in every document of a window, before the document's own scripts. A window's page gets a
 * socket of its own and its bridge. A frame inside a page gets neither and finds its parent as everywhere on the web.
 */
export const startPage: StartPage = ({ userAgent }, install) => {
  overrideUserAgent(userAgent);
  if (window === window.top) return;
  if (window.parent === window.top) startView(install);
  else startNestedFrame();
};
