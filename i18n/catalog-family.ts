import type { MessageCatalog } from './create-formatter.ts';

/** The texts of one app in all its languages. English comes with the page, any other language when it is first shown. */
export interface CatalogFamily<Id extends string = string> {
  readonly english: Readonly<Record<Id, string>>;
  readonly languages: readonly string[];
  /** The code itself where the family speaks that language, else "en". */
  languageFor(code: string): string;
  /** What the app says in a language, with English below it. */
  texts(code: string): Texts;
}

/** At hand, or on their way. */
export type Texts = MessageCatalog | Promise<MessageCatalog>;

export interface FamilyFiles<Id extends string> {
  english: Readonly<Record<Id, string>>;
  /** All that the app speaks. One whose file isn't written yet shows English. */
  languages: readonly string[];
  /** The files of the other languages, as `import.meta.glob` finds them. */
  files: Readonly<Record<string, () => Promise<MessageCatalog>>>;
  /** Texts that stay out of the other languages: there the caller's own default shows. */
  englishOnly?: readonly NoInfer<Id>[];
}

// A page that takes only the types or the hook from a family's folder leaves the texts out of its bundle.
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
    // So that React takes them at once in a component that comes later.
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

/** A blank text means that the language has none of its own. */
function layOver(lower: MessageCatalog, upper: MessageCatalog): MessageCatalog {
  return { ...lower, ...Object.fromEntries(Object.entries(upper).filter(([, text]) => text.trim() !== '')) };
}

function without(texts: MessageCatalog, ids: readonly string[]): MessageCatalog {
  return Object.fromEntries(Object.entries(texts).filter(([id]) => !ids.includes(id)));
}
