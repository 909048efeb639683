import { ImportError, type Importer } from './importer.ts';

/** Who makes objects of which files. A page registers those that it uses, and loads no others. */
export class Importers {
  readonly #importers: Importer[] = [];

  register(...importers: readonly Importer[]): void {
    this.#importers.push(...importers);
  }

  /** Throws an `ImportError` when nobody takes such files. */
  for(type: string): Importer {
    const importer = this.#importers.find((each) => each.accepts(type));
    if (!importer) throw new ImportError('unknown');
    return importer;
  }
}
