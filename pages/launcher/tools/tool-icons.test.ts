/*
 * Compares the icon files in the public folder with what the launcher's icon components draw,
 * character by character, so a change to a drawing also needs new files.
 */
import { readFileSync } from 'node:fs';
import { join } from 'node:path';
import { createElement } from 'react';
import { renderToStaticMarkup } from 'react-dom/server';
import { expect, test } from 'vitest';
import { Tool } from '#common';
import { getTool } from './index.ts';

test.each([Tool.AppZenthra, Tool.AppAmpliro, Tool.AppSpinner, Tool.AppTimer])(
  'the window icon of %s is the same as in the launcher (`node tools/tool-icons.mjs` updates it)',
  (tool) => {
    // A separate SVG file needs the namespace, unlike an SVG element within HTML.
    const drawn = renderToStaticMarkup(createElement(getTool(tool)!.icon, { xmlns: 'http://www.w3.org/2000/svg' }));
    expect(readFileSync(join(import.meta.dirname, `../../public/icons/${tool}.svg`), 'utf8')).toBe(`${drawn}\n`);
  },
);
