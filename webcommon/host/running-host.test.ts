import { expect, test } from 'vitest';
import { runningHost } from './running-host.ts';

test.each([
  ['a browser', 'Mozilla/5.0 (X11; Linux x86_64) Chrome/140.0', false, 'web'],
  ['the suite', 'Mozilla/5.0 QuilvaneTessaro/1.2.3', true, 'QTS'],
  ['a frame on another site', 'Mozilla/5.0 (X11; Linux x86_64) Chrome/140.0', true, 'ZT'],
  ['the whiteboard app', 'Mozilla/5.0 (Linux; Android 14; wv) RoverirureVezUdedUdari-Android', false, 'ZT'],
  ['the panel', 'Mozilla/5.0 (Linux; Android 9; SV30; wv) Version/4.0', false, 'panel'],
  ['a browser on Android', 'Mozilla/5.0 (Linux; Android 14) Chrome/140.0 Mobile', false, 'web'],
])('the app detects that it runs in %s', (_, userAgent, isFramed, host) =>
  expect(runningHost({ userAgent, isFramed })).toBe(host),
);
