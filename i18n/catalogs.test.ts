import { IntlMessageFormat } from 'intl-messageformat';
import { describe, expect, test } from 'vitest';
import type { CatalogFamily, MessageCatalog } from '#i18n';
import { tavloMessages } from '#i18n/design';
import { portalMessages } from '#i18n/portal';
import { spinnerMessages } from '#i18n/spinner';
import { suiteMessages } from '#i18n/suite';
import { timerMessages } from '#i18n/timer';
import { coinCounterMessages } from '#i18n/widgets/coin-counter';
import { diceMessages } from '#i18n/widgets/dice';
import { revealerMessages } from '#i18n/widgets/revealer';
import { spotlightMessages } from '#i18n/widgets/spotlight';
import numberWords from './expected/number-words.json';
import webPortal from './expected/web-portal.json';

interface Family {
  messages: CatalogFamily;
  /** English texts that the other languages may do without. */
  optional?: RegExp;
  /** Texts that only the translations hold, with the English that they were written from. */
  translatedOnly?: MessageCatalog;
  /** Texts that most languages leave blank, so that English shows. */
  blank?: readonly string[];
  /** The kind of English that translations are compared with. */
  english?: string;
  /** Plural forms where the family doesn't follow each language's own. */
  plurals?: readonly string[];
}

const families: Record<string, Family> = {
  suite: {
    messages: suiteMessages,
    optional: /^(extension|menu\.dnd)\./,
    blank: ['controls.color', 'signin.title.main', 'signin.title.trademark'],
  },
  design: { messages: tavloMessages, english: 'en-GB' },
  spinner: { messages: spinnerMessages },
  timer: { messages: timerMessages },
  portal: {
    messages: portalMessages,
    optional: /^(button\.(save|remove)|PORTAL_APP\.LEARN|cookiesPolicy|(generic|loadData)\.error\.(title|message))$/,
    translatedOnly: webPortal,
    plurals: ['one', 'other'],
  },
  'widgets/coin-counter': { messages: coinCounterMessages },
  'widgets/dice': { messages: diceMessages },
  'widgets/revealer': { messages: revealerMessages },
  'widgets/spotlight': { messages: spotlightMessages },
};

/** What is known about a family's texts in one language, from `expected/`. */
interface Expected {
  blank?: string[];
  /** The texts that read as in English, or how many: any other is a copy left standing. "rest": all that aren't quoted. */
  sameAsEnglish?: string[] | number | 'rest';
  /** The same for texts of several words that English itself doesn't hold. */
  keptInEnglish?: string[];
  /** Texts that do without some of English's values and tags. */
  otherArguments?: string[];
  /** Word for word, with each kind of blank and apostrophe. */
  quoted?: Record<string, string>;
}

const catalogs = import.meta.glob<MessageCatalog>(['./*/*.json', './widgets/*/*.json', '!./expected/*'], {
  eager: true,
  import: 'default',
});
const expectations = import.meta.glob<Record<string, Expected>>(
  ['./expected/*.json', '!./expected/number-words.json', '!./expected/web-portal.json'],
  {
    eager: true,
    import: 'default',
  },
);

const files = Object.keys(families).flatMap((folder) =>
  Object.entries(catalogs)
    .filter(([path]) => path.startsWith(`./${folder}/`))
    .map(([path, texts]) => [folder, path.slice(folder.length + 3, -'.json'.length), texts] as const),
);
const translations = files.filter(([, code]) => code !== 'en');

describe.each(files)('%s in %s', (folder, code, texts) => {
  const { messages, optional, translatedOnly, plurals } = families[folder]!;
  const english: MessageCatalog = {
    ...messages.english,
    ...(code.startsWith('en') ? undefined : translatedOnly),
  };

  test('belongs to a language of its family and has all its texts', () => {
    expect(messages.languages).toContain(code);
    expect(Object.keys(texts).filter((id) => !(id in english))).toEqual([]);
    expect(Object.keys(english).filter((id) => !(id in texts || optional?.test(id)))).toEqual([]);
  });

  test('can be read, and has the plural forms of the language', () => {
    const forms = [...(plurals ?? new Intl.PluralRules(code).resolvedOptions().pluralCategories)].sort();
    for (const [id, text] of Object.entries(texts)) {
      for (const found of pluralsIn(text)) expect([id, found]).toEqual([id, forms]);
    }
  });
});

describe.each(translations)('%s in %s', (folder, code, texts) => {
  const family = families[folder]!;
  const shared: MessageCatalog = catalogs[`./${folder}/${family.english ?? 'en'}.json`]!;
  const english: MessageCatalog = { ...family.translatedOnly, ...shared };
  const expected = expectations[`./expected/${code}.json`]?.[folder] ?? {};
  const blank = expected.blank ?? family.blank ?? [];
  const ids = Object.keys(texts).filter((id) => !blank.includes(id));

  test('is blank only where English shows', () => {
    expect(Object.keys(texts).filter((id) => texts[id]!.trim() === '')).toEqual(
      Object.keys(texts).filter((id) => blank.includes(id)),
    );
  });

  test('takes the values and tags that English takes', () => {
    const differing = ids.filter((id) => `${namesIn(texts[id]!)}` !== `${namesIn(english[id]!)}`);
    expect(differing.sort()).toEqual((expected.otherArguments ?? []).sort());
  });

  test.runIf(code !== family.english)('is translated, but for what reads as in English', () => {
    const { sameAsEnglish, keptInEnglish = [], quoted = {} } = expected;
    const same = ids.filter((id) => texts[id] === shared[id]);
    if (sameAsEnglish === undefined) expect(same.filter((id) => texts[id]!.trim().includes(' '))).toEqual([]);
    else if (typeof sameAsEnglish === 'number') expect(same, same.join()).toHaveLength(sameAsEnglish);
    else if (sameAsEnglish === 'rest') expect(same).toEqual(ids.filter((id) => !(id in quoted)));
    else expect(same.sort()).toEqual(sameAsEnglish.sort());
    const kept = ids.filter((id) => !(id in shared) && texts[id] === english[id]);
    expect(kept.filter((id) => /\w \w/.test(texts[id]!)).sort()).toEqual(keptInEnglish.sort());
  });

  test.runIf(expected.quoted)('says word for word what is quoted', () => {
    expect(texts).toMatchObject(expected.quoted!);
  });
});

describe.each(files.filter(([folder]) => folder === 'suite'))('%s in %s', (_, code, texts) => {
  test('says its own code', () => {
    expect(texts['language.code']).toBe(code);
  });

  test('has a name of its own for each colour', () => {
    const colors = Object.keys(texts).filter((id) => id.startsWith('colors.'));
    expect(new Set(colors.map((id) => texts[id])).size).toBe(colors.length);
  });
});

/** How a language puts a number like 21 together from its words for 20 and 1. */
interface NumberWords {
  compound: string;
  /** Words for units that change inside a number. */
  units?: Record<string, string>;
  exceptions?: Record<string, string>;
  /** From where on words begin with a small letter. */
  smallAbove?: number;
}

describe.each(files.filter(([folder]) => folder === 'timer'))('%s in %s', (_, code, texts) => {
  const { compound, units, exceptions, smallAbove = 99 } = (numberWords as Record<string, NumberWords>)[code]!;
  const small = (text = '') => text.toLocaleLowerCase(code);

  test('has the word for each number', () => {
    for (let number = 21; number < 100; number++) {
      const unit = number % 10;
      if (unit === 0) continue;
      const word = compound
        .replace('{number}', `${number}`)
        .replace('{ten}', small(texts[number - unit]))
        .replace('{unit}', units?.[unit] ?? small(texts[unit]));
      const shown = number > smallAbove ? word : word.charAt(0).toLocaleUpperCase(code) + word.slice(1);
      expect(texts[number]).toBe(exceptions?.[number] ?? shown);
    }
    expect(new Set(Array.from({ length: 100 }, (_, number) => small(texts[number]))).size).toBe(100);
  });

  test('says a minute under ten with a zero before it', () => {
    const joined = (...words: (string | undefined)[]) => small(words.join('')).normalize('NFKC').replaceAll(/\s/g, '');
    for (let digit = 0; digit < 10; digit++) {
      expect(joined(texts[`0${digit}`])).toBe(joined(texts[0], texts[digit]));
    }
  });
});

type Parts = ReturnType<IntlMessageFormat['getAst']>;

/** The names of a text's values and tags; throws where the text doesn't parse. */
function namesIn(text: string): string[] {
  const parts = JSON.stringify(parse(text));
  return [...new Set([...parts.matchAll(/"type":[168],"value":"(\w+)"/g)].map(([, name]) => name!))].sort();
}

/** The forms of each plural in a text, exact numbers apart. */
function pluralsIn(text: string): string[][] {
  const found: string[][] = [];
  const search = (parts: Parts) => {
    for (const part of parts) {
      if ('children' in part) search(part.children);
      if (!('options' in part)) continue;
      found.push(
        Object.keys(part.options)
          .filter((form) => !form.startsWith('='))
          .sort(),
      );
      for (const option of Object.values(part.options)) search(option.value);
    }
  };
  search(parse(text));
  return found;
}

function parse(text: string): Parts {
  return new IntlMessageFormat(text, 'en').getAst();
}
