import { expect, onTestFinished, test } from 'vitest';
import { readStartOptions } from './start-options.ts';

test('all options are read from the command line', () => {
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

test.each([
  ['win32', 'win32'],
  ['darwin', 'darwin'],
  ['linux', 'win32'],
])('without options, the suite on %s behaves as on %s', (system, platform) => {
  const here = process.platform;
  Object.defineProperty(process, 'platform', { value: system });
  onTestFinished(() => void Object.defineProperty(process, 'platform', { value: here }));
  expect(readStartOptions([])).toEqual({ headless: false, settings: undefined, localCloud: false, platform });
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
])('the argument %s is rejected', (argument) => expect(() => readStartOptions([argument])).toThrow());
