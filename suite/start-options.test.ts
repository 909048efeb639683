import { expect, test } from 'vitest';
import { readStartOptions } from './start-options.ts';

test('every option', () => {
  const options = readStartOptions([
    '--headless',
    '--port=4000',
    '--user-data=/tmp/a b',
    '--settings=s.json',
    '--local-cloud',
    '--as=darwin',
    '--displays=1920x1080,1280x720',
    '--languages=de,en',
    'vad.oririrazerezi.tessaro://token?code=1',
  ]);
  expect(options).toEqual({
    headless: true,
    port: 4000,
    userData: '/tmp/a b',
    settings: 's.json',
    localCloud: true,
    platform: 'darwin',
    displays: [
      { width: 1920, height: 1080 },
      { width: 1280, height: 720 },
    ],
    languages: ['de', 'en'],
  });
});

test('without options the suite follows the rules of Windows and the size of its screen', () => {
  expect(readStartOptions([])).toEqual({
    headless: false,
    settings: undefined,
    localCloud: false,
    platform: 'win32',
  });
});

test.each([
  ['--as=linux'],
  ['--port=x'],
  ['--port=70000'],
  ['--displays=wide'],
  ['--displays=0x9'],
  ['--user-data='],
  ['--settings='],
  ['--unknown'],
  ['https://a.example'],
])('%s is refused with a reason', (argument) => expect(() => readStartOptions([argument])).toThrow());
