import type { ValueOf } from './values.ts';

/** Keys of the process arguments that a page's window gets, each as `--<key>=<value>`. */
export const WindowArgument = {
  ANNOTATE_THEME: 'annotate-theme',
  PREFERRED_LANGUAGES: 'preferred-languages',
  PROBE_SITE: 'probe-site',
  /** The tool whose window a loading or offline page is in. */
  TOOL: 'tool',
} as const;
export type WindowArgument = ValueOf<typeof WindowArgument>;

export function buildProcessArgument(key: string, value: string): string {
  return `--${key}=${value}`;
}

/** The part of a page's window that holds its process arguments. */
export interface ArgumentHolder {
  deskhost?: { getProcessArguments?(): readonly string[] };
}

/** Returns the value of a page's process argument: everything after the first "=", so it may contain more of them. */
export function getArgument(window: ArgumentHolder, key: string): string | undefined {
  const prefix = `--${key}=`;
  return window.deskhost
    ?.getProcessArguments?.()
    ?.find((argument) => argument.startsWith(prefix))
    ?.slice(prefix.length);
}
