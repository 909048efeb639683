import { readFileSync } from 'node:fs';
import { join } from 'node:path';
import { expect, test } from 'vitest';
import * as colors from './colors.ts';
import { QUILVANE_DROP_SHADOW, UPWARD_SHADOW } from './shadows.ts';
import { QUILVANE_FONT_FAMILY } from './type-scale.ts';

const styles = readFileSync(join(import.meta.dirname, 'variables.css'), 'utf8')
  .replaceAll('"', "'")
  .toLowerCase();

test.each([
  ['text-header', colors.QUILVANE_TEXT_HEADER],
  ['text', colors.QUILVANE_TEXT],
  ['text-label', colors.QUILVANE_TEXT_LABEL],
  ['white', colors.QUILVANE_NEUTRAL_WHITE],
  ['dark-grey', colors.QUILVANE_NEUTRAL_DARK_GREY],
  ['border-default', colors.QUILVANE_NEUTRAL_GREY_700],
  ['border-disabled', colors.QUILVANE_NEUTRAL_DARK_GREY],
  ['purple', colors.QUILVANE_PURPLE_GRAPE],
  ['dark-purple', colors.QUILVANE_DARK_PURPLE],
  ['plum', colors.QUILVANE_PURPLE_PLUM],
  ['plum-bg', colors.QUILVANE_PLUM_BG],
  ['focus-blue', colors.QUILVANE_BLUE],
  ['shadow', QUILVANE_DROP_SHADOW.boxShadow],
  ['shadow-up', UPWARD_SHADOW.boxShadow],
  ['font', QUILVANE_FONT_FAMILY],
])('the CSS variable --tavlo-%s has the value of its token', (name, token) => {
  expect(styles).toContain(`--tavlo-${name}: ${token.toLowerCase()};`);
});
