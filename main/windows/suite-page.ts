import { join } from 'node:path';
import type { PageKind } from '#bridge';
import { type AppRoute, buildProcessArgument, type Tool, WindowArgument } from '#common';
import type { View, ViewOptions } from '#platform/shell';
import { LocaleHelper } from './locale-helper.ts';

/** Options for every page of the suite's page bundle; with `origins`, for a page of the maker's web apps. */
export function suitePage(kind: PageKind, origins: readonly string[] = ['file:']): ViewOptions {
  const languages = LocaleHelper.getInstance().getLocales() ?? '';
  return {
    rights: { kind, origins },
    bridge: join(distFolder(), '../bridge/bridge.js'),
    args: [buildProcessArgument(WindowArgument.PREFERRED_LANGUAGES, languages)],
  };
}

/** Loads the page bundle at the given route. */
export function loadSuitePage(page: View, route: AppRoute): void {
  page.loadFile(join(distFolder(), 'index.html'), { hash: route }).catch((error) => {
    // If the window has closed meanwhile, the error is expected.
    if (!page.destroyed) console.error(`The page ${route} failed to load:`, error);
  });
}

/** The path of a tool's icon, the same as in the launcher. */
export function toolIcon(tool: Tool): string {
  return join(distFolder(), 'icons', `${tool}.svg`);
}

/** The folder of the page bundle. */
export function distFolder(): string {
  const folder = process.env.DIST;
  if (!folder) throw new Error('DIST does not name the folder of the page bundle');
  return folder;
}
