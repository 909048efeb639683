import { type ChildProcess, spawn } from 'node:child_process';
import { mkdtempSync, rmSync, writeFileSync } from 'node:fs';
import { builtinModules } from 'node:module';
import { tmpdir } from 'node:os';
import { join } from 'node:path';
import { pathToFileURL } from 'node:url';
import { type Browser, chromium, type Page } from 'playwright-core';
import { build } from 'vite';
import { expect, onTestFinished } from 'vitest';
import { logErrorsOf } from '../suite.fixture.ts';
import type { Deeds } from './electron/control.ts';

const project = join(import.meta.dirname, '../..');

/** A folder with the stand-in as one module, and with the hook that resolves "electron" to it. */
let standIn: Promise<string> | undefined;

async function buildStandIn(): Promise<string> {
  // Below the project, so that it finds the packages.
  const folder = join(project, 'build', `stand-in-${process.env.VITEST_POOL_ID}`);
  await build({
    configFile: false,
    logLevel: 'error',
    build: {
      ssr: join(import.meta.dirname, 'electron/index.ts'),
      outDir: folder,
      target: 'es2023',
      rollupOptions: {
        external: ['playwright-core', ...builtinModules, ...builtinModules.map((name) => `node:${name}`)],
        output: { entryFileNames: 'electron.mjs' },
      },
    },
  });
  const module = JSON.stringify(pathToFileURL(join(folder, 'electron.mjs')).href);
  writeFileSync(
    join(folder, 'hooks.mjs'),
    `export const resolve = (name, context, next) => name === 'electron' ? { url: ${module}, shortCircuit: true } : next(name, context);`,
  );
  writeFileSync(
    join(folder, 'register.mjs'),
    `import { register } from 'node:module'; register('./hooks.mjs', import.meta.url);`,
  );
  writeFileSync(
    join(folder, 'start.mjs'),
    `import { pathToFileURL } from 'node:url';
    import { programHasRun } from 'electron';
    process.argv.splice(1, 1);
    await import(pathToFileURL(process.argv[1]));
    programHasRun();`,
  );
  return folder;
}

const program = join(project, 'build/dev/desktop/index.js');

/** Starts the program as the system would, with the stand-in for Electron. */
async function spawnProgram(userData: string, args: readonly string[]): Promise<ChildProcess> {
  standIn ??= buildStandIn();
  const folder = await standIn;
  const register = pathToFileURL(join(folder, 'register.mjs')).href;
  const suite = spawn(process.execPath, ['--import', register, join(folder, 'start.mjs'), ...args], {
    // Without a settings file the suite starts the cloud of the person whose home this is.
    env: { ...process.env, HOME: userData, USERPROFILE: userData },
    stdio: ['ignore', process.env.TESSARO_DEBUG ? 'inherit' : 'ignore', 'pipe', 'ipc'],
  });
  logErrorsOf(suite);
  return suite;
}

const endOf = (child: ChildProcess) => new Promise<number | null>((resolve) => child.once('exit', resolve));

/** The suite as `npm run desktop` runs it, on windows of the installed Chromium. */
export class RunningDesktop {
  readonly userData: string;
  readonly browser: Browser;
  readonly ended: Promise<number | null>;
  readonly #process: ChildProcess;
  readonly #calls = new Map<number, { resolve: (value: never) => void; reject: (error: Error) => void }>();
  #lastCall = 0;

  private constructor(userData: string, child: ChildProcess) {
    this.userData = userData;
    this.#process = child;
    this.ended = endOf(child);
    this.browser = undefined as unknown as Browser;
    child.on('message', ({ call, value, error }: { call?: number; value?: unknown; error?: string }) => {
      const waiting = this.#calls.get(call ?? 0);
      if (error === undefined) waiting?.resolve(value as never);
      else waiting?.reject(new Error(error));
    });
  }

  /** Starts the suite, which ends with the test. */
  static async start(args: readonly string[] = []): Promise<RunningDesktop> {
    const userData = mkdtempSync(join(tmpdir(), 'tessaro-desk-'));
    const child = await spawnProgram(userData, [program, `--user-data=${userData}`, ...args]);
    const desktop = new RunningDesktop(userData, child);
    onTestFinished(() => desktop.stop());
    const browser = await chromium.connectOverCDP(await desktop.do('endpoint'));
    return Object.assign(desktop, { browser });
  }

  /** Another start for the same teacher, on the same system: resolves with its exit code. */
  async startAgain(): Promise<number | null> {
    const { system } = await this.do('state');
    const second = await spawnProgram(this.userData, [
      program,
      `--user-data=${this.userData}`,
      `--as=${system ?? 'win32'}`,
    ]);
    onTestFinished(() => void second.kill('SIGKILL'));
    return endOf(second);
  }

  /** Hands over an address of the suite's scheme, as each system does. */
  async open(address: string): Promise<void> {
    const { scheme, system } = await this.do('state');
    if (system === 'darwin') return void (await this.do('openUrl', address));
    expect(address.startsWith(`${scheme!.scheme}://`)).toBe(true);
    expect(await endOf(await spawnProgram(this.userData, [...scheme!.args, address]))).toBe(0);
  }

  do<Name extends keyof Deeds>(
    deed: Name,
    ...args: Parameters<Deeds[Name]>
  ): Promise<Awaited<ReturnType<Deeds[Name]>>> {
    this.#lastCall += 1;
    const call = this.#lastCall;
    return new Promise((resolve, reject) => {
      this.#calls.set(call, { resolve, reject });
      this.#process.send({ call, deed, args });
    });
  }

  pages(): readonly Page[] {
    return this.browser.contexts().flatMap((context) => context.pages());
  }

  /** The document of a window or a view, by a part of its address. */
  async page(address: string): Promise<Page> {
    const find = () => this.pages().find((page) => page.url().includes(address));
    await expect.poll(() => find() !== undefined, { timeout: 30_000 }).toBe(true);
    return find()!;
  }

  /** A window, by a part of the address of what it shows. */
  async window(address: string) {
    const find = async () =>
      (await this.do('state')).windows.find(({ url, views }) =>
        [url, ...views.map((view) => view.url)].some((shown) => shown.includes(address)),
      );
    await expect.poll(async () => (await find()) !== undefined, { timeout: 30_000 }).toBe(true);
    return (await find())!;
  }

  async stop(): Promise<void> {
    if (this.#process.connected) this.#process.disconnect();
    await this.ended;
    rmSync(this.userData, { recursive: true, force: true });
  }
}
