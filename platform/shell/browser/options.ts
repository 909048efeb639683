import { release } from 'node:os';
import type { Platform } from '#platform/shell';
import type { DisplayOptions } from './desktop/displays.ts';
import type { Log } from './log.ts';

export interface BrowserShellOptions {
  /** Whose rules the suite follows. */
  platform?: Platform;
  name?: string;
  version?: string;
  /** The picture of the suite: a file's path or a data address. */
  icon?: string;
  /** Whether this is a shipped build. */
  packaged?: boolean;
  /** Holds every file of the suite; without it the user's own folders do. */
  userData?: string;
  /** The first is the primary one. Without them one display is as large as the screen's page. */
  displays?: readonly DisplayOptions[];
  languages?: readonly string[];
  /** Without it a free port is chosen once for each user-data folder. */
  port?: number;
  /** The whole argument list of the process, the program first. */
  argv?: readonly string[];
  kernelRelease?: string;
  /** The built screen and the scripts that pages begin with. Without it nothing listens, and pages load by themselves. */
  assets?: string;
  /** The folders that page files may come from. */
  pages?: readonly string[];
  /** Milliseconds for which a server may be silent before the load of its page fails. */
  loadPatience?: number;
  log?: Log;
  /** Takes Ctrl+C and its like as the end of the person's session. */
  signals?: boolean;
  /** What happens when the suite has ended; without it the process ends, and starts anew when that was asked for. */
  onEnd?: (code: number, relaunch: readonly string[] | undefined) => void;
}

const kernels: Record<Platform, string> = { darwin: '23.0.0', win32: '10.0.22631', linux: '6.1.0' };

export function chooseKernel(platform: Platform, wanted: string | undefined): string {
  return wanted ?? (platform === process.platform ? release() : kernels[platform]);
}

const systems: Record<Platform, string> = {
  win32: 'Windows NT 10.0; Win64; x64',
  darwin: 'Macintosh; Intel Mac OS X 10_15_7',
  linux: 'X11; Linux x86_64',
};

/** What every document and request of the suite's pages says of itself. */
export function chooseUserAgent(platform: Platform, version: string): string {
  const browser = 'AppleWebKit/537.36 (KHTML, like Gecko) Chrome/140.0.0.0 Safari/537.36';
  return `Mozilla/5.0 (${systems[platform]}) ${browser} QuilvaneTessaro/${version}`;
}
