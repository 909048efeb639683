import { createHash } from 'node:crypto';
import { readFileSync } from 'node:fs';
import { join } from 'node:path';
import { assetNames, type PageSettings, scriptNames, shellPath } from '#platform/shell/wire';
import { workerPath } from '../outside/worker-start.ts';

/** The script that every document begins with, joined from the built files and kept under a name of its content. */
export class FirstScripts {
  readonly #assets: string;
  readonly #files = new Map<string, string>();
  readonly #scripts = new Map<string, string>();
  readonly #addresses = new Map<string, string>();

  constructor(assets: string) {
    this.#assets = assets;
  }

  /** The script's path on the document's own host. */
  addressOf(settings: PageSettings, bridge: string | undefined): string {
    const parts = JSON.stringify([settings, bridge]);
    const known = this.#addresses.get(parts);
    if (known) return known;
    const script = this.#join(settings, bridge);
    const address = `${shellPath}first-${createHash('sha256').update(script).digest('hex').slice(0, 16)}.js`;
    this.#scripts.set(address, script);
    this.#addresses.set(parts, address);
    return address;
  }

  read(address: string): string | undefined {
    return address === workerPath ? this.#file(join(this.#assets, assetNames.worker)) : this.#scripts.get(address);
  }

  #join(settings: PageSettings, bridge: string | undefined): string {
    const files = [join(this.#assets, assetNames.road), join(this.#assets, assetNames.runtime), bridge];
    const text = files.map((path) => (path === undefined ? '' : this.#file(path)));
    const facts = JSON.stringify(settings);
    const install = bridge === undefined ? 'undefined' : `${scriptNames.bridge}.installBridge`;
    return [
      '(() => {',
      ...text,
      `${scriptNames.road}.openRoad(${facts});`,
      `${scriptNames.runtime}.startPage(${facts}, ${install});`,
      '})();',
    ].join('\n');
  }

  #file(path: string): string {
    const text = this.#files.get(path) ?? readFileSync(path, 'utf8');
    this.#files.set(path, text);
    return text;
  }
}

/**
 * Puts a tag where a document begins, so that nothing of the document's own runs before it. Only ASCII letters are looked
 * at and added, which stand the same in every encoding but UTF-16. `start` must hold the document's first kilobytes.
 */
export function insertFirst(start: Buffer, tag: string): Buffer {
  const text = start.toString('latin1');
  const before = /^(?:\u00ef\u00bb\u00bf)?(?:\s|<!--[\s\S]*?-->)*(?:<!doctype[^>]*>)?/i.exec(text)?.[0].length ?? 0;
  return Buffer.concat([start.subarray(0, before), Buffer.from(tag, 'latin1'), start.subarray(before)]);
}
