/** What hub and widget plugins have in common. */
export abstract class Plugin {
  /** Also the prefix of the plugin's operations. */
  abstract readonly id: string;
  abstract readonly name: string;
  abstract readonly version: string;
  readonly description: string = '';

  initialize(): void | Promise<void> {}

  destroy(): void | Promise<void> {}

  log(...values: unknown[]): void {
    console.log(this.#prefix, ...values);
  }

  logWarn(...values: unknown[]): void {
    console.warn(this.#prefix, ...values);
  }

  logError(...values: unknown[]): void {
    console.error(this.#prefix, ...values);
  }

  get #prefix(): string {
    return `⬆️ PLG: [${this.name}]`;
  }
}
