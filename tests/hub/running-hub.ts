import { type ChildProcess, spawn } from 'node:child_process';
import { join } from 'node:path';
import { createInterface } from 'node:readline';
import { logErrorsOf } from '../suite.fixture.ts';

interface Options {
  /** Keeps the hub's state. */
  folder: string;
  /** Who is signed in. */
  user?: string;
  /** A build, whose widgets are served too. */
  build?: string;
}

/** The hub without a desktop, as a process of its own. */
export class RunningHub {
  readonly address: string;
  readonly #process: ChildProcess;

  private constructor(process: ChildProcess, address: string) {
    this.#process = process;
    this.address = address;
  }

  static async start({ folder, user = '', build = '' }: Options): Promise<RunningHub> {
    const command = [join(import.meta.dirname, 'start.mjs'), folder, user, build];
    const hub = spawn(process.execPath, command, { stdio: ['ignore', 'pipe', 'pipe'] });
    logErrorsOf(hub);
    const address = await new Promise<string>((resolve, reject) => {
      hub.once('exit', () => reject(new Error('The hub ended before it printed an address')));
      createInterface(hub.stdout).on('line', (line) => line.startsWith('http://') && resolve(line));
    });
    return new RunningHub(hub, address);
  }

  async stop(): Promise<void> {
    const ended = new Promise((resolve) => this.#process.once('exit', resolve));
    this.#process.kill();
    await ended;
  }
}
