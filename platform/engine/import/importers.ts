import { ImportError, type Importer } from './importer.ts';

/** The importers that a page has registered. It loads no others. */
export class Importers {
  readonly #importers: Importer[] = [];

  register(...importers: readonly Importer[]): void {
    this.#importers.push(...importers);
  }

  /** Throws an `ImportError` when no importer accepts the type. */
  for(type: string): Importer {
    const importer = this.#importers.find((each) => each.accepts(type));
    if (!importer) throw new ImportError('unknown');
    return importer;
  }
}
