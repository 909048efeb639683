import type { MessageCatalog } from './create-formatter.ts';

/**
 * The texts of one app in all its languages. English is part of the page; other languages are loaded when first needed.
 */
export interface CatalogFamily<Id extends string = string> {
  readonly english: Readonly<Record<Id, string>>;
  readonly languages: readonly string[];
  /** Returns the code itself if the family has that language, else "en". */
  languageFor(code: string): string;
  /** Returns the app's texts in a language. Missing ones are in English. */
  texts(code: string): Texts;
}

/** Loaded texts, or a promise of them. */
export type Texts = MessageCatalog | Promise<MessageCatalog>;

export interface FamilyFiles<Id extends string> {
  english: Readonly<Record<Id, string>>;
  /** All languages of the app. One without a file is shown in English. */
  languages: readonly string[];
  /** The files of the other languages, as `import.meta.glob` finds them. */
  files: Readonly<Record<string, () => Promise<MessageCatalog>>>;
  /** Texts that are never translated. Other languages use the caller's default text. */
  englishOnly?: readonly NoInfer<Id>[];
}

// The annotation below lets bundlers drop the texts from a page that imports only types or the hook from a family's
// folder.
/* @__NO_SIDE_EFFECTS__ */
export function catalogFamily<Id extends string>(family: FamilyFiles<Id>): CatalogFamily<Id> {
  const { english, languages, files, englishOnly = [] } = family;
  const read = new Map<string, Promise<MessageCatalog>>();

  function readFile(code: string, file: () => Promise<MessageCatalog>): Promise<MessageCatalog> {
    const texts: Promise<MessageCatalog> = file().then(
      (own) => layOver(without(english, englishOnly), own),
      (error) => {
        console.error(`The texts in "${code}" can't be read; the page shows English`, error);
        return english;
      },
    );
    // Lets React use the texts immediately in components that are rendered later.
    void texts.then((value) => Object.assign(texts, { status: 'fulfilled', value }));
    return texts;
  }

  return {
    english,
    languages,
    languageFor: (code) => (languages.includes(code) ? code : 'en'),
    texts: (code) => {
      const file = languages.includes(code) && files[`./${code}.json`];
      if (!file) return english;
      if (!read.has(code)) read.set(code, readFile(code, file));
      return read.get(code)!;
    },
  };
}

/** Merges two catalogs. A blank text in the upper one counts as missing. */
function layOver(lower: MessageCatalog, upper: MessageCatalog): MessageCatalog {
  return { ...lower, ...Object.fromEntries(Object.entries(upper).filter(([, text]) => text.trim() !== '')) };
}

function without(texts: MessageCatalog, ids: readonly string[]): MessageCatalog {
  return Object.fromEntries(Object.entries(texts).filter(([id]) => !ids.includes(id)));
}
