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

test.each<[string, unknown, Partial<OverlaySettings>]>([
  ['nothing', null, {}],
  ['a text', 'solid', {}],
  ['one broken field', { backgroundColor: '#1e1abb', arrowStepSize: 10 }, { backgroundColor: '#1E1ABB' }],
  ['numbers as texts', { backgroundAlpha: '0.5', patternAlpha: 1.5 }, {}],
  ['nought', { backgroundAlpha: 0 }, { backgroundAlpha: 0 }],
  ['unknown names', { decoration: 'toString', pattern: 'pattern-10', inputMode: 'preview', colour: 'red' }, {}],
  ['choices', { decoration: 'heart', backgroundStyle: 'pattern' }, { decoration: 'heart', backgroundStyle: 'pattern' }],
])('out of %s comes a complete record', (_, stored, kept) => {
  expect(repair(stored)).toEqual({ ...defaults, ...kept });
});

test('each style has an opacity of its own', () => {
  const settings = repair({ backgroundStyle: 'pattern', backgroundAlpha: 0.3, patternAlpha: 0.7 });
  expect(overlayOpacity(settings)).toBe(0.7);
  expect(overlayOpacity({ ...settings, ...opacityPatch(settings, 0.5), backgroundStyle: 'solid' })).toBe(0.3);
});

test('an emoji that this machine lacks is not drawn, and one that nobody knows is an error', () => {
  expect(resolveDecoration('heart', [])).toBeNull();
  expect(decodeURIComponent(decorationTile('smile', 'Revealer'))).toMatch(/^data:image\/svg\+xml,<svg.*🙂.*🙂/);
  expect(() => decorationTile('frown', 'Spotlight')).toThrow(new TypeError('Unknown Spotlight decoration "frown"'));
});
