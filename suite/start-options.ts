import { parseArgs } from 'node:util';
import { URL_SCHEME } from '#common';
import type { BrowserShellOptions, DisplayOptions } from '#platform/shell/browser';

export interface StartOptions
  extends Pick<BrowserShellOptions, 'platform' | 'port' | 'userData' | 'displays' | 'languages'> {
  /** Whether to open no browser window. The user can open the screen in any browser. */
  headless: boolean;
  /** The deployment's settings file. */
  settings: string | undefined;
  /** Whether the shipped build uses the cloud on this computer, as a start from the source folder does. */
  localCloud: boolean;
}

/** Reads the arguments of `npm start --`. Throws an error whose message is meant for the user. */
export function readStartOptions(args: readonly string[]): StartOptions {
  const { values, positionals } = parseArgs({
    args: [...args],
    allowPositionals: true,
    options: {
      headless: { type: 'boolean', default: false },
      'open-at-login': { type: 'boolean' },
      port: { type: 'string' },
      'user-data': { type: 'string' },
      settings: { type: 'string' },
      'local-cloud': { type: 'boolean', default: false },
      as: { type: 'string' },
      displays: { type: 'string' },
      languages: { type: 'string' },
      failure: { type: 'string' },
    },
  });
  // The suite passes this to a process that only shows why it has ended.
  if (values.failure !== undefined) throw new Error(values.failure);
  const stranger = positionals.find((argument) => !argument.startsWith(`${URL_SCHEME}://`));
  if (stranger !== undefined) throw new Error(`"${stranger}" is neither an option nor an address of the suite`);
  for (const name of ['user-data', 'settings'] as const) {
    // An empty path, for example from an unset shell variable, would mean the current folder.
    if (values[name] === '') throw new Error(`--${name} takes a path`);
  }
  return {
    headless: values.headless,
    settings: values.settings,
    localCloud: values['local-cloud'],
    platform: values.as === undefined ? ownPlatform() : readPlatform(values.as),
    ...(values.port !== undefined && { port: readNumber('--port', values.port) }),
    ...(values['user-data'] !== undefined && { userData: values['user-data'] }),
    ...(values.displays !== undefined && { displays: values.displays.split(',').map(readDisplay) }),
    ...(values.languages !== undefined && { languages: values.languages.split(',').filter(Boolean) }),
  };
}

/** Returns the platform whose behaviour the suite follows: on Linux, that of Windows. */
function ownPlatform(): 'win32' | 'darwin' {
  return process.platform === 'darwin' ? 'darwin' : 'win32';
}

function readPlatform(text: string): 'win32' | 'darwin' {
  if (text === 'win32' || text === 'darwin') return text;
  throw new Error(`--as takes win32 or darwin, not "${text}"`);
}

function readDisplay(text: string): DisplayOptions {
  const [, width, height] = /^(\d+)x(\d+)$/.exec(text) ?? [];
  if (!Number(width) || !Number(height)) throw new Error(`--displays takes sizes such as 1920x1080, not "${text}"`);
  return { width: Number(width), height: Number(height) };
}

function readNumber(name: string, text: string): number {
  if (/^\d+$/.test(text) && Number(text) < 65536) return Number(text);
  throw new Error(`${name} takes a port number, not "${text}"`);
}
