import { readFileSync } from 'node:fs';
import { join } from 'node:path';
import { replaceFile } from '#common/node';
import type { LoginItem } from '#platform/shell';

/** What a real system would remember of the suite between two starts. */
export interface SystemFacts {
  /** The port of the suite's server, kept because the pages' own storage hangs on it. */
  port?: number;
  loginItem?: LoginItem;
}

export class SystemRecord {
  readonly #path: string;
  #facts: SystemFacts;

  constructor(folder: string) {
    this.#path = join(folder, 'system.json');
    this.#facts = read(this.#path);
  }

  get facts(): Readonly<SystemFacts> {
    return this.#facts;
  }

  change(facts: SystemFacts): void {
    this.#facts = { ...this.#facts, ...facts };
    replaceFile(this.#path, JSON.stringify(this.#facts));
  }
}

function read(path: string): SystemFacts {
  try {
    const { port, loginItem } = JSON.parse(readFileSync(path, 'utf8'));
    return { ...(isPort(port) && { port }), ...(loginItem && { loginItem }) };
  } catch {
    // Nothing in it is worth more than a fresh start.
    return {};
  }
}

function isPort(value: unknown): value is number {
  return Number.isInteger(value) && Number(value) > 0 && Number(value) < 65_536;
}
