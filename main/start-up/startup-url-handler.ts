import { pause } from '#common';
import { type Platform, shell } from '#platform/shell';

/** Keeps the address with the suite's own scheme that the process was started with. */
export class StartupUrlHandler {
  static readonly WAIT_TIMEOUT = 50;

  readonly #protocol: string;
  readonly #platform: Platform;
  readonly #wait: boolean;
  #startupUrl = '';

  constructor(protocol: string, wait = false, platform: Platform = shell().platform) {
    this.#protocol = protocol;
    this.#platform = platform;
    this.#wait = wait || platform === 'darwin';
  }

  /** On Windows the address is a command-line argument. */
  updateCommandLineArgs(): void {
    if (this.#platform !== 'win32') return;
    this.#startupUrl = shell().application.argv.find((argument) => argument.startsWith(`${this.#protocol}://`)) ?? '';
  }

  /** On macOS the address comes in an event, perhaps shortly after the start. */
  updateOpenUrl(url: string): void {
    if (this.#platform === 'darwin') this.#startupUrl = url;
  }

  async getStartupUrl(): Promise<string> {
    if (this.#wait) await pause(StartupUrlHandler.WAIT_TIMEOUT);
    return this.#startupUrl;
  }
}
