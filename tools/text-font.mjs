/**
 * Writes the faces of the text font into design/assets/noto-sans.css: `node tools/text-font.mjs`. The packages' own
 * stylesheets ship every face twice, once for browsers that this suite never meets.
 */
import { readFile, writeFile } from 'node:fs/promises';
import { join } from 'node:path';
import { fileURLToPath } from 'node:url';

const WEIGHTS = [300, 400, 600, 700];

/** Scripts that have a package of their own, with the letters that they draw. */
const SCRIPTS = {
  arabic: 'U+0600-06FF, U+0750-077F, U+0870-088E, U+0890-0891, U+0897-08FF, U+FB50-FDFF, U+FE70-FEFC',
  hebrew: 'U+0590-05FF, U+FB1D-FB4F',
  thai: 'U+0E01-0E5B',
};

/**
 * The Japanese font comes in slices, from the rarest characters to the most common ones. These slices hold the everyday
 * ones. They are a family of their own, since one file draws all weights: browsers don't mix such faces with those of
 * one weight.
 */
const JAPANESE_SLICES = { first: 60, last: 119 };

const root = fileURLToPath(new URL('..', import.meta.url));

const faces = Object.entries(SCRIPTS).flatMap(([script, letters]) =>
  WEIGHTS.map((weight) =>
    face(weight, `noto-sans-${script}/files/noto-sans-${script}-${script}-${weight}-normal.woff2`, letters),
  ),
);
for (const weight of WEIGHTS) {
  const styles = await readFile(join(root, `node_modules/@fontsource/noto-sans/${weight}.css`), 'utf8');
  for (const [, file, letters] of styles.matchAll(/url\(\.\/(files\/\S+\.woff2)\)[^}]*unicode-range: ([^;]+);/g)) {
    faces.push(face(weight, `noto-sans/${file}`, letters.replaceAll(',', ', ')));
  }
}
const japanese = JSON.parse(
  await readFile(join(root, 'node_modules/@fontsource-variable/noto-sans-jp/unicode.json'), 'utf8'),
);
for (let slice = JAPANESE_SLICES.first; slice <= JAPANESE_SLICES.last; slice++) {
  const letters = japanese[`[${slice}]`].split(',').filter((range) => Number.parseInt(range.slice(2), 16) >= 0x3000);
  const file = `noto-sans-jp/files/noto-sans-jp-${slice}-wght-normal.woff2`;
  faces.push(face('300 700', file, letters.join(', '), '@fontsource-variable', 'Noto Sans JP'));
}
await writeFile(
  join(root, 'design/assets/noto-sans.css'),
  `/* Written by tools/text-font.mjs. Where two faces hold a character, the later one draws it: Latin comes after the other scripts. */\n${faces.join('')}`,
);
console.log(`${faces.length} faces in design/assets/noto-sans.css`);

/** Scripts are faces of the same family, limited to their letters: else they would never show. */
function face(weight, file, letters, packages = '@fontsource', family = 'Noto Sans') {
  return `
@font-face {
  font-family: '${family}';
  font-style: normal;
  font-weight: ${weight};
  font-display: swap;
  src: url('${packages}/${file}') format('woff2');
  unicode-range: ${letters};
}
`;
}
