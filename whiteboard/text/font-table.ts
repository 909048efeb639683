/** The npm package of each font, by the engine's name for the font. */
const packages: Readonly<Record<string, string>> = {
  Exo: '@fontsource-variable/exo',
  FrederickatheGreat: '@fontsource/fredericka-the-great',
  GreatVibes: '@fontsource/great-vibes',
  Lato: '@fontsource/lato',
  Marvel: '@fontsource/marvel',
  NotoColorEmoji: '@infolektuell/noto-color-emoji',
  NotoSans: '@fontsource-variable/noto-sans',
  NotoSansAdlam: '@fontsource/noto-sans-adlam',
  NotoSansArabic: '@fontsource-variable/noto-sans-arabic',
  NotoSansBalinese: '@fontsource/noto-sans-balinese',
  NotoSansBengali: '@fontsource-variable/noto-sans-bengali',
  NotoSansCham: '@fontsource/noto-sans-cham',
  NotoSansGeorgian: '@fontsource-variable/noto-sans-georgian',
  NotoSansHebrew: '@fontsource-variable/noto-sans-hebrew',
  NotoSansHK: '@fontsource-variable/noto-sans-hk',
  NotoSansJP: '@fontsource-variable/noto-sans-jp',
  NotoSansKR: '@fontsource-variable/noto-sans-kr',
  NotoSansLepcha: '@fontsource/noto-sans-lepcha',
  NotoSansMath: '@fontsource/noto-sans-math',
  NotoSansOriya: '@fontsource-variable/noto-sans-oriya',
  NotoSansSC: '@fontsource-variable/noto-sans-sc',
  NotoSansSinhala: '@fontsource-variable/noto-sans-sinhala',
  NotoSansSymbols: '@fontsource/noto-sans-symbols',
  NotoSansSymbols2: '@fontsource/noto-sans-symbols-2',
  NotoSansTaiLe: '@fontsource/noto-sans-tai-le',
  NotoSansTamil: '@fontsource-variable/noto-sans-tamil',
  NotoSansTC: '@fontsource-variable/noto-sans-tc',
  NotoSansThaiLooped: '@fontsource/noto-sans-thai',
  OpenDyslexic: '@fontsource/opendyslexic',
  OpenSans: '@fontsource-variable/open-sans',
  Roboto: '@fontsource-variable/roboto',
  Tangerine: '@fontsource/tangerine',
};

export const fontNames: readonly string[] = Object.keys(packages);

/** One file of a font. Packages split their fonts by alphabet and, if necessary, by weight. */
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
    '../../node_modules/@infolektuell/noto-color-emoji/files/*.woff2',
    // The user interface's own fonts. The board uses their variable versions.
    '!../../node_modules/@fontsource/noto-sans{,-arabic,-hebrew}/**',
  ],
  { eager: true, query: '?url&no-inline', import: 'default' },
);

/** These style sheets tell which characters and weights are in which file. */
const styleSheets = import.meta.glob<string>(
  [
    '../../node_modules/@fontsource-variable/*/index.css',
    '../../node_modules/@fontsource/*/{400,700}.css',
    '../../node_modules/@infolektuell/noto-color-emoji/index.css',
    '!../../node_modules/@fontsource/noto-sans{,-arabic,-hebrew}/**',
  ],
  { query: '?raw', import: 'default' },
);

/** The characters of a file whose style sheet names none. */
const latin = 'U+0000-024F';

/** Returns the files of a font. Rejects if the font is unknown. */
export async function addressesOf(name: string): Promise<FontAddress[]> {
  if (!Object.hasOwn(packages, name)) throw new Error(`Font not found: ${name}`);
  const folder = `../../node_modules/${packages[name]}/`;
  const loaders = Object.entries(styleSheets).filter(([path]) => path.startsWith(folder));
  const sheets = await Promise.all(loaders.map(([, load]) => load()));
  return sheets.flatMap((sheet) =>
    [...sheet.matchAll(/@font-face\s*\{([^}]*)\}/g)].flatMap(([, face = '']) => {
      const value = (pattern: RegExp) => pattern.exec(face)?.[1];
      const url = urls[`${folder}files/${value(/url\(\.\/files\/([^)]*)\)/)}`];
      const unicodeRange = value(/unicode-range: ([^;]*)/) ?? latin;
      return url === undefined ? [] : [{ name, url, unicodeRange, weight: value(/font-weight: ([^;]*)/) ?? '400' }];
    }),
  );
}
