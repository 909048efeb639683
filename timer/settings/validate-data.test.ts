import { beforeEach, expect, test, vi } from 'vitest';
import { english, getDefaultTimerSettings, storedThemes, validateData } from './index.ts';

const valid = {
  ...getDefaultTimerSettings(english),
  theme: storedThemes[1]!,
  timeZone: { value: 'Tokyo, JP', zone: 'Asia/Tokyo' },
  _updatedTime: 7,
  older: { a: 1 },
};

beforeEach(() => void vi.spyOn(console, 'log').mockImplementation(() => {}));

test('valid settings stay unchanged, including unknown fields', () => {
  expect(validateData(valid, english)).toEqual({ data: valid, status: 'unchanged' });
});

const [half, one, five, ten] = valid.timerPresets;

test.each([
  ['texts instead of booleans', { editState: 'false', isPlayMode: 'true' }, { editState: false, isPlayMode: true }],
  [
    'position and size of a panel window',
    { x: '50', height: null, zoomSize: 'large', instance_id: 2 },
    { x: 50, height: 500, zoomSize: 'SMALL', instance_id: '1' },
  ],
  ['a fifth preset', { timerPresets: [ten, ten, ten, ten, 'x'] }, { timerPresets: [ten, ten, ten, ten] }],
  ['two presets', { timerPresets: [ten, ten] }, { timerPresets: [ten, ten, five, ten] }],
  ['no presets', { timerPresets: undefined }, { timerPresets: [half, one, five, ten] }],
  [
    'a preset of 100 hours',
    { timerPresets: [half, { hrs: 100, mins: 0, secs: 0 }, five, ten] },
    { timerPresets: [half, { hrs: 0, mins: 0, secs: 0 }, five, ten] },
  ],
  [
    'a set time of 75 minutes',
    { timerTime: { hours: 5, minutes: 75, seconds: 0 } },
    { timerTime: { hours: 5, minutes: 5, seconds: 0 } },
  ],
  [
    'a set time of 5 minutes and 60 seconds',
    { timerTime: { hours: 0, minutes: 5, seconds: 60 } },
    { timerTime: { hours: 0, minutes: 6, seconds: 0 } },
  ],
  [
    'an unknown sound',
    { timerSound: { fileName: '../bell', displayName: 'Bell' } },
    { timerSound: { fileName: 'none', displayName: 'Bell' } },
  ],
  ['a theme with a translated name', { theme: { ...storedThemes[2], name: 'Or' } }, { theme: storedThemes[2] }],
  ['an unknown theme', { theme: { id: '7' } }, { theme: storedThemes[0] }],
])('stored settings are repaired: %s', (_, wrong, repaired) => {
  expect(validateData({ ...valid, ...wrong }, english)).toEqual({ data: { ...valid, ...repaired }, status: 'updated' });
});

test.each([undefined, null, [], '{}', 5])(
  'if %j is stored, the default settings are used and not written back',
  (stored) => {
    expect(validateData(stored, english)).toEqual({ data: getDefaultTimerSettings(english), status: 'unchanged' });
  },
);
