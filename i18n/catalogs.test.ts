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

/** Every family by its folder, and the English texts that its other languages may do without. */
const families: Record<string, [family: CatalogFamily, optional?: RegExp]> = {
  suite: [suiteMessages, /^(extension|menu\.dnd)\./],
  design: [tavloMessages],
  spinner: [spinnerMessages],
  timer: [timerMessages],
  portal: [portalMessages, /^(button\.(save|remove)|PORTAL_APP\.LEARN|cookiesPolicy|(generic|loadData)\.error\..*)$/],
  'widgets/coin-counter': [coinCounterMessages],
  'widgets/dice': [diceMessages],
  'widgets/revealer': [revealerMessages],
  'widgets/spotlight': [spotlightMessages],
};

const catalogs = import.meta.glob<MessageCatalog>(['./*/*.json', './widgets/*/*.json'], {
  eager: true,
  import: 'default',
});
const files = Object.keys(families).flatMap((folder) =>
  Object.entries(catalogs)
    .filter(([path]) => path.startsWith(`./${folder}/`))
    .map(([path, texts]) => [folder, path.slice(folder.length + 3, -'.json'.length), texts] as const),
);

describe.each(files)('%s in %s', (folder, code, texts) => {
  const [family, optional] = families[folder]!;
  const { english }: { english: MessageCatalog } = family;

  test('belongs to a language of its family and has all its texts', () => {
    expect(family.languages).toContain(code);
    expect(Object.keys(texts).filter((id) => !(id in english))).toEqual([]);
    expect(Object.keys(english).filter((id) => !(id in texts || optional?.test(id)))).toEqual([]);
  });

  test('can be read, and asks for no value and no tag that English lacks', () => {
    const strange = Object.entries(texts).filter(([id, text]) => {
      const known = namesIn(english[id]!);
      return namesIn(text).some((name) => !known.includes(name));
    });
    expect(strange).toEqual([]);
  });
});

test.each(files.filter(([folder]) => folder === 'suite'))('%s in %s says its own code', (_, code, texts) => {
  expect(texts['language.code']).toBe(code);
});

/** The names of a text's values and tags; throws where the text doesn't parse. */
function namesIn(text: string): string[] {
  const parts = JSON.stringify(new IntlMessageFormat(text, 'en').getAst());
  return [...parts.matchAll(/"type":[168],"value":"(\w+)"/g)].map(([, name]) => name!);
}
