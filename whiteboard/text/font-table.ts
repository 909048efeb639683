/** The package of each font, by the name that the engine has for it. Variable ones have every weight in one file. */
const packages: Readonly<Record<string, string>> = {
  Exo: '@fontsource-variable/exo',
  FrederickatheGreat: '@fontsource/fredericka-the-great',
  GreatVibes: '@fontsource/great-vibes',
  Lato: '@fontsource/lato',
  NotoColorEmoji: '@fontsource/noto-color-emoji',
  NotoSans: '@fontsource-variable/noto-sans',
  NotoSansArabic: '@fontsource-variable/noto-sans-arabic',
  NotoSansBengali: '@fontsource-variable/noto-sans-bengali',
  NotoSansGeorgian: '@fontsource-variable/noto-sans-georgian',
  NotoSansHebrew: '@fontsource-variable/noto-sans-hebrew',
  NotoSansHK: '@fontsource-variable/noto-sans-hk',
  NotoSansJP: '@fontsource-variable/noto-sans-jp',
  NotoSansKR: '@fontsource-variable/noto-sans-kr',
  NotoSansMath: '@fontsource/noto-sans-math',
  NotoSansOriya: '@fontsource-variable/noto-sans-oriya',
  NotoSansSC: '@fontsource-variable/noto-sans-sc',
  NotoSansSinhala: '@fontsource-variable/noto-sans-sinhala',
  NotoSansSymbols2: '@fontsource/noto-sans-symbols-2',
  NotoSansTamil: '@fontsource-variable/noto-sans-tamil',
  NotoSansTC: '@fontsource-variable/noto-sans-tc',
  NotoSansThaiLooped: '@fontsource/noto-sans-thai',
  OpenDyslexic: '@fontsource/opendyslexic',
  OpenSans: '@fontsource-variable/open-sans',
  Roboto: '@fontsource-variable/roboto',
  Tangerine: '@fontsource/tangerine',
};

export const fontNames: readonly string[] = Object.keys(packages);

/** One file of a font: packages cut theirs by alphabet and, where they must, by weight. */
export interface FontAddress {
  readonly name: string;
  readonly url: string;
  readonly unicodeRange: string;
  readonly weight: string;
}

const urls = import.meta.glob<string>(
  [
    '../../node_modules/@fontsource-variable/*/files/*-wght-normal.woff2',
    '../../node_modules/@fontsource/*/files/*-{400,700}-normal.woff2',
    // The interface's own fonts, which text has as variable ones.
    '!../../node_modules/@fontsource/noto-sans{,-arabic,-hebrew}/**',
  ],
  { eager: true, query: '?url&no-inline', import: 'default' },
);

/** Which characters are in which file. */
const ranges = import.meta.glob<Readonly<Record<string, string>>>('../../node_modules/@fontsource*/*/unicode.json', {
  import: 'default',
});

/** What a package without any ranges has. */
const latin = { latin: 'U+0000-024F' };

/** The files of a font. A font that there is none of is an error. */
export async function addressesOf(name: string): Promise<FontAddress[]> {
  const folder = Object.hasOwn(packages, name) ? packages[name]! : undefined;
  if (!folder) throw new Error(`Font not found: ${name}`);
  const path = `../../node_modules/${folder}`;
  const id = folder.slice(folder.indexOf('/') + 1);
  const found = await ranges[`${path}/unicode.json`]!();
  const weights = folder.startsWith('@fontsource-variable') ? { wght: '100 900' } : { 400: '400', 700: '700' };
  return Object.entries(Object.keys(found).length > 0 ? found : latin).flatMap(([subset, unicodeRange]) =>
    Object.entries(weights).flatMap(([part, weight]) => {
      const url = urls[`${path}/files/${id}-${subset.replace(/[[\]]/g, '')}-${part}-normal.woff2`];
      return url === undefined ? [] : [{ name, url, unicodeRange, weight }];
    }),
  );
}
