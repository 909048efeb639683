import { withPlainDigits } from '#common';

/** No document has more pages. */
const MAX_PAGES = 10_000;

/**
 * Whether a text has numbers and ranges separated by commas, such as "1-3, 5". A text that begins with a blank must
 * have a comma.
 */
export function isValidPageRange(text: string): boolean {
  const plain = withPlainDigits(text);
  const list = plain.includes(',') ? plain.trimStart() : plain;
  return form.test(list) && readItems(list).every(({ first, last }) => first <= last);
}

/**
 * The pages in such a text, without repetition and in order. Pages after the document's last are left out, because a
 * typing mistake could name a billion.
 */
export function parsePageRange(text: string, lastPage = MAX_PAGES): number[] {
  if (!isValidPageRange(text)) throw new Error('Invalid input string');
  const pages = new Set<number>();
  for (const { first, last } of readItems(text)) {
    for (let page = first; page <= Math.min(last, lastPage); page += 1) pages.add(page);
  }
  return [...pages].sort((one, other) => one - other);
}

export function formatPageRange(pages: readonly number[]): string {
  const runs: { first: number; last: number }[] = [];
  for (const page of [...new Set(pages)].sort((one, other) => one - other)) {
    const run = runs.at(-1);
    if (run?.last === page - 1) run.last = page;
    else runs.push({ first: page, last: page });
  }
  return runs.map(({ first, last }) => (first === last ? `${first}` : `${first}-${last}`)).join(', ');
}

const form = /^\d+(\s*-\s*\d+)?(\s*,\s*\d+(\s*-\s*\d+)?)*\s*$/;

function readItems(text: string): { first: number; last: number }[] {
  return withPlainDigits(text)
    .split(',')
    .map((item) => {
      const [first = 0, last = first] = item.split('-').map(Number);
      return { first, last };
    });
}
