import { afterEach, beforeEach, expect, test, vi } from 'vitest';
import { toEngineTheme } from './theme.ts';
import { WhiteboardSDK, type WhiteboardSDKOptions } from './whiteboard-sdk.ts';

let page: EventTarget;

beforeEach(() => {
  page = new EventTarget();
  vi.stubGlobal('window', page);
  vi.stubGlobal('Element', EventTarget);
  vi.stubGlobal('location', { search: '' });
  vi.stubGlobal('document', Object.assign(new EventTarget(), { getElementById: () => new EventTarget() }));
  vi.spyOn(console, 'warn').mockImplementation(() => {});
});
afterEach(() => {
  vi.useRealTimers();
  vi.restoreAllMocks();
  vi.unstubAllGlobals();
});

async function start(options: WhiteboardSDKOptions = {}) {
  const sdk = new WhiteboardSDK();
  await sdk.initialize({ whiteboardCanvasId: 'canvas', ...options });
  return sdk;
}

test('theme colours are converted for the engine, and empty ones are left out', () => {
  const theme = { selectionEnabledColorHex: '#11223344', buttonBackgroundColorHex: '#112233', placeholderFontSize: 30 };
  expect(toEngineTheme({ ...theme, placeholderTextColorHex: '' })).toEqual({
    selectionEnabledColor: { red: 17, green: 34, blue: 51, alpha: 68 },
    buttonBackgroundColor: { red: 17, green: 34, blue: 51, alpha: 255 },
    placeholderFontSize: 30,
  });
});

test('the engine is told of presses and movements at most once in half a second each', async () => {
  const sdk = await start();
  const heard = vi.spyOn(sdk.instance!, 'registerInputEvent');
  vi.useFakeTimers();
  const act = () => {
    for (const type of ['pointerdown', 'pointermove', 'keydown', 'wheel']) page.dispatchEvent(new Event(type));
  };
  act();
  expect(heard.mock.calls).toEqual([[true], [false]]);
  vi.advanceTimersByTime(500);
  act();
  expect(heard).toHaveBeenCalledTimes(4);
  sdk.destroy();
  act();
  expect(heard).toHaveBeenCalledTimes(4);
});

test('validating a file needs a loaded engine, and accepts only boards', async () => {
  const { writeProjectFile } = await import('../platform/engine/file/project-file.ts');
  const board = await writeProjectFile({ records: [] });
  await expect(new WhiteboardSDK().validateFile(board)).rejects.toThrow(
    'Cannot validate file before loading SDK. Call initialize() first',
  );
  const sdk = await start();
  expect(await sdk.validateFile(board)).toBe(true);
  expect(await sdk.validateFile(new Blob(['a letter']))).toBe(false);
  sdk.destroy();
});

test('the engine requests each text from the host once, and again after a change of language', async () => {
  const { localized } = await import('../platform/engine/localization.ts');
  let language = 'de';
  const onLocalizeString = vi.fn((key: string) => (key === 'Audio' ? undefined : `${key} (${language})`));
  const sdk = await start({ onLocalizeString });
  expect([localized('Browser'), localized('Browser'), localized('Audio')]).toEqual([
    'Browser (de)',
    'Browser (de)',
    'Audio',
  ]);
  expect(onLocalizeString).toHaveBeenCalledTimes(2);
  language = 'fr';
  sdk.clearLocalizationCache();
  expect(localized('Browser')).toBe('Browser (fr)');
  sdk.destroy();
  expect(localized('Browser')).toBe('Browser');
});

test('an intentional abort is reported to the host once', async () => {
  vi.spyOn(console, 'error').mockImplementation(() => {});
  const onAbort = vi.fn();
  const sdk = await start({ onAbort });
  sdk.debugCrashAbort();
  sdk.debugCrashAbort();
  expect(onAbort).toHaveBeenCalledOnce();
  expect(() => sdk.debugThrowException()).toThrow('Intentional exception');
  sdk.destroy();
});
