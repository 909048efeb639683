/** The fonts for texts on a board. */
import type { Engine } from '#platform/engine';
import { hasCharacter, parseUnicodeRange } from '#platform/engine/text';
import { addressesOf, type FontAddress, fontNames } from './font-table.ts';

type FontTaker = Pick<Engine, 'addFont'>;

const acceptedTypes = ['font/ttf', 'font/otf', 'font/woff', 'font/woff2'];

const defaultFonts = ['NotoColorEmoji', 'NotoSansMath'];

/** Files that are being downloaded, by their address. */
const loading = new Map<string, Promise<void>>();

/** Loads a file of a font into the engine. It never rejects, because the engine may ask again. */
export function loadFont(engine: FontTaker, font: FontAddress): Promise<void> {
  const { url, name } = font;
  const known = loading.get(url);
  if (known) return known;
  console.debug('Loading font', name);
  const load = fetchFont(engine, font).catch((error) => console.warn('Failed to load font', url, error));
  loading.set(url, load);
  return load;
}

/** Loads a font into the engine. With `characters`, it loads only the files that contain some of them. */
export async function loadFontByName(engine: FontTaker, name: string, characters?: string): Promise<void> {
  try {
    const files = await addressesOf(name);
    const needed = characters === undefined ? files : files.filter((file) => hasSome(file, characters));
    await Promise.all(needed.map((file) => loadFont(engine, file)));
  } catch (error) {
    console.warn('Failed to load font', name, error);
  }
}

export async function preloadDefaultFonts(engine: FontTaker): Promise<void> {
  await Promise.all(defaultFonts.map((name) => loadFontByName(engine, name)));
}

export async function preloadAllFonts(engine: FontTaker): Promise<void> {
  await Promise.all(fontNames.map((name) => loadFontByName(engine, name)));
}

async function fetchFont(engine: FontTaker, { url, ...font }: FontAddress): Promise<void> {
  let data: Blob;
  try {
    const response = await fetch(url);
    if (!response.ok) throw new Error('Failed to fetch font');
    data = await response.blob();
  } finally {
    loading.delete(url);
  }
  if (!acceptedTypes.includes(data.type)) throw new Error('Invalid font type');
  await engine.addFont({ ...font, data });
}

function hasSome({ unicodeRange }: FontAddress, characters: string): boolean {
  const ranges = parseUnicodeRange(unicodeRange);
  return [...characters].some((character) => hasCharacter(ranges, character));
}
