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

/** Japanese comes in slices, from the rarest letters to the commonest: these hold what is read and written every day. */
const JAPANESE_SLICES = { first: 60, last: 119 };

const root = fileURLToPath(new URL('..', import.meta.url));

const faces = Object.entries(SCRIPTS).flatMap(([script, letters]) =>
  WEIGHTS.map((weight) =>
    face(weight, `noto-sans-${script}/files/noto-sans-${script}-${script}-${weight}-normal.woff2`, letters),
  ),
);
const japanese = JSON.parse(
  await readFile(join(root, 'node_modules/@fontsource-variable/noto-sans-jp/unicode.json'), 'utf8'),
);
for (let slice = JAPANESE_SLICES.first; slice <= JAPANESE_SLICES.last; slice++) {
  const file = `noto-sans-jp/files/noto-sans-jp-${slice}-wght-normal.woff2`;
  faces.push(face('300 700', file, japanese[`[${slice}]`].replaceAll(',', ', '), '@fontsource-variable'));
}
for (const weight of WEIGHTS) {
  const styles = await readFile(join(root, `node_modules/@fontsource/noto-sans/${weight}.css`), 'utf8');
  for (const [, file, letters] of styles.matchAll(/url\(\.\/(files\/\S+\.woff2)\)[^}]*unicode-range: ([^;]+);/g)) {
    faces.push(face(weight, `noto-sans/${file}`, letters.replaceAll(',', ', ')));
  }
}
await writeFile(
  join(root, 'design/assets/noto-sans.css'),
  `/* Written by tools/text-font.mjs. Latin comes last: where two faces hold a character, the later one draws it. */\n${faces.join('')}`,
);
console.log(`${faces.length} faces in design/assets/noto-sans.css`);

/** Every script is a face of the same family, limited to its letters: else it would never show. */
function face(weight, file, letters, packages = '@fontsource') {
  return `
@font-face {
  font-family: 'Noto Sans';
  font-style: normal;
  font-weight: ${weight};
  font-display: swap;
  src: url('${packages}/${file}') format('woff2');
  unicode-range: ${letters};
}
`;
}
