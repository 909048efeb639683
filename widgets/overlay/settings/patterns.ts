/**
 * Derives the pattern ids and their image URLs from one list of numbers, so each id that
 * `isPatternId` accepts has an entry in `patternAssets`.
 */
const numbers = [1, 2, 3, 4, 5, 6, 7, 8, 9] as const;
export type PatternId = `pattern-${(typeof numbers)[number]}`;

export const patternIds: readonly PatternId[] = numbers.map((number) => `pattern-${number}` as const);

interface PatternAsset {
  /** A small preview. */
  thumbnailUrl: string;
  /** The image for the whole screen. */
  backdropUrl: string;
}

const files = import.meta.glob<string>('./patterns/*.webp', { eager: true, query: '?url', import: 'default' });

/**
 * The images must be named after these templates. A missing one gives an undefined URL, which the
 * cast hides.
 */
export const patternAssets = Object.fromEntries(
  patternIds.map((id) => [
    id,
    { thumbnailUrl: files[`./patterns/${id}-thumb.webp`], backdropUrl: files[`./patterns/${id}-3840.webp`] },
  ]),
) as Readonly<Record<PatternId, PatternAsset>>;

export function isPatternId(value: unknown): value is PatternId {
  return patternIds.includes(value as PatternId);
}
