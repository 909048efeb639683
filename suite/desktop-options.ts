import { resolve } from 'node:path';
import { readStartOptions, type StartOptions } from './start-options.ts';

export type DesktopOptions = Pick<StartOptions, 'settings' | 'platform' | 'userData'>;

/** Options that only apply to the desktop in a browser. */
const drawnOnly = ['--headless', '--port', '--displays', '--languages'];

/** Reads the arguments of `npm run desktop --`. Throws an error whose message is meant for the user. */
export function readDesktopOptions(args: readonly string[]): DesktopOptions {
  const stranger = args.find((argument) => drawnOnly.includes(argument.split('=')[0]!));
  if (stranger !== undefined) throw new Error(`${stranger} has no meaning on the system's own desktop`);
  const { settings, platform, userData } = readStartOptions(args);
  return {
    platform,
    settings: settings === undefined ? undefined : resolve(settings),
    ...(userData !== undefined && { userData: resolve(userData) }),
  };
}

/** Converts options back to arguments, for another start. */
export function writeDesktopOptions({ settings, platform, userData }: DesktopOptions): readonly string[] {
  const options = { settings, as: platform, 'user-data': userData };
  return Object.entries(options).flatMap(([name, value]) => (value === undefined ? [] : `--${name}=${value}`));
}
