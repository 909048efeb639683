/*
 * Replaces the global navigator for each case and asks the four device checks about it. They read
 * navigator at each call, so a stub works without importing the module again.
 */
import { afterEach, expect, test, vi } from 'vitest';
import { isMobileDevice, isTabletDevice, isTouchDevice, isWindowsDevice } from './devices.ts';

afterEach(() => vi.unstubAllGlobals());

const tests = { phone: isMobileDevice, tablet: isTabletDevice, touch: isTouchDevice, windows: isWindowsDevice };

// The checks can overlap: the iPhone's text contains "mac os x" and its 5 touch points exceed 2,
// so it is a tablet too. The Windows computer has 10 points, but no "touch" in its text, so it
// isn't a touch device.
test.each<[what: string, userAgent: string, touchPoints: number, expected: (keyof typeof tests)[]]>([
  ['an iPhone', 'Mozilla/5.0 (iPhone; CPU iPhone OS 17_0 like Mac OS X)', 5, ['phone', 'touch', 'tablet']],
  ['an Android phone', 'Mozilla/5.0 (Linux; Android 14) Chrome Mobile Safari', 5, ['phone', 'touch']],
  ['an Android tablet', 'Mozilla/5.0 (Linux; Android 14) Chrome Safari', 5, ['tablet', 'touch']],
  ['a tablet that calls itself a Mac', 'Mozilla/5.0 (Macintosh; Intel Mac OS X 10_15)', 5, ['tablet', 'touch']],
  ['a Mac', 'Mozilla/5.0 (Macintosh; Intel Mac OS X 10_15)', 0, []],
  ['a Windows computer', 'Mozilla/5.0 (Windows NT 10.0; Win64; x64)', 10, ['windows']],
  ['a Windows tablet', 'Mozilla/5.0 (Windows NT 10.0; Touch)', 10, ['tablet', 'touch', 'windows']],
  ['a Windows phone', 'Mozilla/5.0 (Windows Phone 10.0; Touch)', 5, ['phone', 'touch', 'windows']],
])('the device checks recognise %s', (_, userAgent, maxTouchPoints, expected) => {
  vi.stubGlobal('navigator', { userAgent, maxTouchPoints });
  const yes = Object.entries(tests).flatMap(([name, ask]) => (ask() ? [name] : []));
  // Sorted, because the rows don't keep the order of `tests`.
  expect(yes.sort()).toEqual([...expected].sort());
});

test('without a user agent, no device type is recognised', () => {
  vi.stubGlobal('navigator', undefined);
  expect(Object.values(tests).map((ask) => ask())).toEqual([false, false, false, false]);
});
