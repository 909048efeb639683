import { readFileSync } from 'node:fs';
import { join } from 'node:path';
import { assetNames, type PageSettings, scriptNames, shellPath } from '#platform/shell/wire';

/**
 * Returns the script tag that is inserted at the start of every document. Its address is the same for all, because a
 * page's own worker may show a document that it cached long ago. The referrer tells which document the script is for,
 * so it is always sent, whatever the page's own policy is.
 */
export function injectedScriptTag(nonce = '', referrer = ''): string {
  const facts = `nonce="${nonce}" data-referrer="${referrer.replaceAll('&', '&amp;').replaceAll('"', '%22')}"`;
  return `<script ${facts} referrerpolicy="unsafe-url" src="${injectedScriptPath}"></script>`;
}

const injectedScriptPath = `${shellPath}injected.js`;

/** The scripts that the shell injects into pages. They are read and joined once. */
export class InjectedScripts {
  readonly #assets: string;
  readonly #files = new Map<string, string>();
  readonly #joined = new Map<string, string>();

  constructor(assets: string) {
    this.#assets = assets;
  }

  first(settings: PageSettings, bridge: string | undefined): string {
    const parts = JSON.stringify([settings, bridge]);
    const script = this.#joined.get(parts) ?? this.#join(settings, bridge);
    this.#joined.set(parts, script);
    return script;
  }

  worker(): string {
    return this.#file(join(this.#assets, assetNames.worker));
  }

  #join(settings: PageSettings, bridge: string | undefined): string {
    const files = [join(this.#assets, assetNames.proxy), join(this.#assets, assetNames.runtime), bridge];
    const text = files.map((path) => (path === undefined ? '' : this.#file(path)));
    const facts = JSON.stringify(settings);
    const install = bridge === undefined ? 'undefined' : `${scriptNames.bridge}.installBridge`;
    return [
      '(() => {',
      ...text,
      `${scriptNames.proxy}.installProxy(${facts});`,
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
 * Inserts a tag at the start of a document, before anything of its own can run. Only ASCII characters are read and
 * inserted, which are the same in every encoding except UTF-16. `start` must contain the document's first kilobytes.
 */
export function insertAtStart(start: Buffer, tag: string): Buffer {
  const text = start.toString('latin1');
  const before = /^(?:\u00ef\u00bb\u00bf)?(?:\s|<!--[\s\S]*?-->)*(?:<!doctype[^>]*>)?/i.exec(text)?.[0].length ?? 0;
  return Buffer.concat([start.subarray(0, before), Buffer.from(tag, 'latin1'), start.subarray(before)]);
}
