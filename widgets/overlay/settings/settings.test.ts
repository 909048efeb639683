/*
 * Checks that `repairSettings` turns whatever was stored into complete overlay settings, that each
 * style keeps its own opacity, and what happens with decorations that can't be drawn or don't
 * exist.
 */
import { expect, test } from 'vitest';
import { decorationTile, resolveDecoration } from './decorations.ts';
import {
  overlaySettingsDefaults as defaults,
  type OverlaySettings,
  opacityPatch,
  overlayOpacity,
  overlaySettingsReaders,
  repairSettings,
} from './overlay-settings.ts';

const repair = (stored: unknown) => repairSettings(stored, defaults, overlaySettingsReaders);

// Each row has a stored value and only the fields that survive from it. An `arrowStepSize` of 10
// lies below the minimum of 20 and becomes 100, while an opacity of 0 is valid and must not be
// taken for a missing value.
test.each<[string, unknown, Partial<OverlaySettings>]>([
  ['no settings', null, {}],
  ['a text', 'solid', {}],
  ['one broken field', { backgroundColor: '#1e1abb', arrowStepSize: 10 }, { backgroundColor: '#1E1ABB' }],
  ['numbers as texts', { backgroundAlpha: '0.5', patternAlpha: 1.5 }, {}],
  ['an opacity of 0', { backgroundAlpha: 0 }, { backgroundAlpha: 0 }],
  ['unknown names', { decoration: 'toString', pattern: 'pattern-10', inputMode: 'preview', colour: 'red' }, {}],
  [
    'valid choices',
    { decoration: 'heart', backgroundStyle: 'pattern' },
    { decoration: 'heart', backgroundStyle: 'pattern' },
  ],
])('reading %s gives complete settings', (_, stored, kept) => {
  expect(repair(stored)).toEqual({ ...defaults, ...kept });
});

test('each background style has its own opacity', () => {
  const settings = repair({ backgroundStyle: 'pattern', backgroundAlpha: 0.3, patternAlpha: 0.7 });
  expect(overlayOpacity(settings)).toBe(0.7);
  // The patch was made for the pattern style, so it changes only `patternAlpha`, and the solid
  // style still has 0.3.
  expect(overlayOpacity({ ...settings, ...opacityPatch(settings, 0.5), backgroundStyle: 'solid' })).toBe(0.3);
});

test("an emoji that this computer can't show isn't drawn, and an unknown emoji throws an error", () => {
  expect(resolveDecoration('heart', [])).toBeNull();
  expect(decodeURIComponent(decorationTile('smile', 'Revealer'))).toMatch(/^data:image\/svg\+xml,<svg.*🙂.*🙂/);
  expect(() => decorationTile('frown', 'Spotlight')).toThrow(new TypeError('Unknown Spotlight decoration "frown"'));
});
