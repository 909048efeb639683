import { readFileSync } from 'node:fs';
import { join } from 'node:path';
import { replaceFile } from '#common/node';
import type { LoginItem } from '#platform/shell';

/** What a real system would store about the suite between two starts. */
export interface SystemFacts {
  /** The port of the suite's server. It must stay the same, because the browser stores the pages' data by port. */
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
    // Start with an empty record: nothing in it is worth failing for.
    return {};
  }
}

function isPort(value: unknown): value is number {
  return Number.isInteger(value) && Number(value) > 0 && Number(value) < 65_536;
}
